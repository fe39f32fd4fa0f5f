#pragma once

#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/model/DeviceModel.h"
#include "DeviceModel/model/FFExportService.h"

class CCffExtractor;
class CDTMBase;
class CFFBaseLibraryInterfaces;
class CFFMIBCache;
class CFFViewService;
class CPermanentBlock;

// The model of a FOUNDATION Fieldbus H1 device. The model of one device derives from it and brings the
// tables.
class CFFDeviceModel : public CDeviceModelBase
{
public:
    CFFDeviceModel();
    ~CFFDeviceModel() override;

    // Once; after a failure, which is thrown, the model is of no use. A capabilities file without both VFDs
    // or without a block is one. What the model is given outlives it.
    void InitializeFFDeviceModel(CDTMBase& dtmBase, CFFH1AccessSynchron& h1Access, LayoutSource layouts,
                                 DataSetId mibDataSet, const _bstr_t& offlineSubscriber,
                                 const _bstr_t& onlineSubscriber, const CCffExtractor& capabilities);
    void InitializeFFDeviceModel(const CFFBaseLibraryInterfaces& interfaces, LayoutSource layouts,
                                 DataSetId mibDataSet, const _bstr_t& offlineSubscriber,
                                 const _bstr_t& onlineSubscriber, const CCffExtractor& capabilities);

    CFFCommunicationService& GetCommunicationService() override;
    CFFExportService& GetExportService() override;
    CFFMIBCache& GetMIBCache() { return *m_mibCache; }
    CFFViewService& GetViewService() { return *m_viewService; }
    _bstr_t GetVfdTag() const { return m_vfdTag; }     // of the function-block application
    const CPermanentBlock& FindResourceBlock() const;  // the last block where there is none

    // The parameters that hold them.
    void SetNodeAddressParameterId(ParameterID id) { m_nodeAddressParameterId = id; }
    ParameterID GetNodeAddressParameterId() const { return m_nodeAddressParameterId; }
    void SetPDTagParameterId(ParameterID id) { m_pdTagParameterId = id; }
    ParameterID GetPDTagParameterId() const { return m_pdTagParameterId; }

protected:
    CFFH1AccessSynchron& GetFFH1Access() const;

    std::unique_ptr<IIdentificationService> Callback_CreateIdentificationService() override;

    // The tables of the device, besides that of its methods.
    virtual void Callback_InitializeViews() = 0;
    // For a data set and for a method's copy. With common services the names become known.
    virtual void Callback_InitializeParameters(IVirtualMemory& store, ICommonServices* commonServices) = 0;
    virtual void Callback_InitializeCommands() = 0;
    virtual void Callback_InitializeMenus(IMenuBuilder& builder) = 0;
    virtual void Callback_InitializeServices() = 0;

private:
    std::unique_ptr<CCommunicationService> Callback_CreateCommunicationService() override;
    std::unique_ptr<CMethodEnvironment> Callback_CreateMethodEnvironment() override;
    std::unique_ptr<CExportServiceBase> Callback_CreateExportService() override;
    void Callback_CreateCustomParameterDescriptionBuilder() override;
    void Callback_RunInitializers() override;

    const CCffExtractor* m_capabilities = nullptr;
    _bstr_t m_vfdTag;
    std::unique_ptr<CFFViewService> m_viewService;
    std::unique_ptr<CFFMIBCache> m_mibCache;
    ParameterID m_nodeAddressParameterId = 0;
    ParameterID m_pdTagParameterId = 0;
};
