/*
 * Supplies the positioner's own parts when the base model calls for them. Views, methods,
 * commands, menus and services each go to initializers that live only for the call. The other two
 * callbacks differ in how they take a failure: parameters without the stored layout stop the start
 * with an exception, while an identification service that cannot be created is replaced by null.
 */
#include "DtmSpecific/model/Qerit500DeviceModel.h"

#include "DeviceModel/capabilities/FBAP.h"
#include "DeviceModel/commands/BaseLibraryInterfaces.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "DtmSpecific/blocks/ParameterInitializer.h"
#include "DtmSpecific/commands/FFCommandInitializer.h"
#include "DtmSpecific/menus/FFViewServiceInitializer.h"
#include "DtmSpecific/menus/MenuInitializer.h"
#include "DtmSpecific/methods/MethodInitializer.h"
#include "DtmSpecific/model/Qerit500IdentificationService.h"
#include "DtmSpecific/model/ServicesInitializer.h"
#include "framework/foundation/Guard.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/TextFormatter.h"

std::unique_ptr<IIdentificationService> CQerit500DeviceModel::Callback_CreateIdentificationService()
{
    // The block index found in the capabilities file goes to the identification service, whereas
    // the parameters keep to the fixed ResourceBlockIndex. If the two differ, a warning is logged
    // and the service is created all the same.
    const auto create = [this]
    {
        const WORD index = FindResourceBlock().GetBlockIndex();
        if (index != ResourceBlockIndex)
        {
            const _bstr_t details =
                FormatText(L"The identity is read at index %u, the parameters at index %u.",
                           {index, ResourceBlockIndex});
            GetCommonServices().GetLogger()->Log(
                SeverityWarning, L"The capabilities file has the resource block at another index.", details);
        }
        auto service = std::make_unique<CQerit500IdentificationService>(*this, GetFFH1Access(), index,
                                                                        GetCommonServices());
        service->SetVfdTag(GetVfdTag());
        return service;
    };
    // The project opens without it, too.
    return GuardResult<std::unique_ptr<IIdentificationService>>(
        "CQerit500DeviceModel::Callback_CreateIdentificationService", nullptr, create);
}

void CQerit500DeviceModel::Callback_InitializeViews()
{
    CFFViewServiceInitializer(GetViewService(), GetVfdTag()).Initialize();
}

void CQerit500DeviceModel::Callback_InitializeMethods()
{
    CMethodInitializer(GetMethodEnvironment()).Initialize();
}

void CQerit500DeviceModel::Callback_InitializeParameters(IVirtualMemory& store,
                                                         ICommonServices* commonServices)
{
    CParameterInitializerCustom(&store, commonServices, &GetOperations()).Initialize();
    // The layout can be judged only after the initializer has worked on the store. The exception
    // carries the store's name, so that the message tells which one is incomplete.
    if (!HasStoredLayout(store))
        throw CBaseException("CQerit500DeviceModel::Callback_InitializeParameters",
                             GetLanguageText(L"ERROR_INCOMPLETE_PARAMETERS"), store.GetName());
}

void CQerit500DeviceModel::Callback_InitializeCommands()
{
    CCommunicationService& communication = GetCommunicationService();
    CFFCommandInitializerCustom(communication.GetCommandAssembler(), communication.GetCommandSelector(),
                                GetVfdTag())
        .Initialize();
}

void CQerit500DeviceModel::Callback_InitializeMenus(IMenuBuilder& builder)
{
    CMenuInitializer(builder).Initialize();
}

void CQerit500DeviceModel::Callback_InitializeServices()
{
    CCommunicationServiceInitializer(GetUploadService(), GetDownloadService()).Initialize();
    // This hands over the expected identity, which the identification service needs for its
    // comparison.
    CDeviceModelServicesInitializer(*this).Initialize();
}
