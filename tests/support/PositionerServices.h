/*
 * Surrounds the positioner's model with the services that upload and download its data sets, and
 * with fakes for persistence and the frame. The constructor starts the audit and sets the identity
 * to expect, so a test can begin a transfer right away and then read from the publisher what was
 * marked dirty or published.
 */
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "DeviceModel/commands/FFIdentificationService.h"
#include "DeviceModel/services/AuditService.h"
#include "DeviceModel/services/DownloadService.h"
#include "DeviceModel/services/UploadService.h"
#include "DtmSpecific/blocks/DeviceIdentity.h"
#include "framework/dtm/Persistence.h"
#include "tests/support/FakeContainer.h"
#include "tests/support/PositionerModel.h"

// Stands for the persistence manager: keeps what it is told.
class CRecordingPublisher : public IDataSetPublisher
{
public:
    void SetDirty() override { m_calls.emplace_back("dirty"); }
    void Publish(bool, bool force) override
    {
        // Recorded before the throw, so a failed publish shows up in the list too.
        m_calls.emplace_back(force ? "publish by force" : "publish");
        if (fails) throw _com_error(E_OUTOFMEMORY);
    }

    std::vector<std::string> Take() { return std::exchange(m_calls, {}); }

    // Stays in force for each Publish until the test resets it.
    bool fails = false;

private:
    std::vector<std::string> m_calls;
};

// The positioner's model with what moves its data sets:
//
//     CPositionerServices model;
//     for (ParameterID id : model.offline.GetReadableParameterIds()) model.upload.AddParameter(id);
//     bool cancelled;
//     model.upload.PerformUploadFromDevice(cancelled);
class CPositionerServices : public CPositionerModel
{
public:
    CPositionerServices()
    {
        audit.StartService();
        identification.SetVfdTag(L"FB_VFD");
        identification.SetExpectedIdentity({ManufacturerId, DeviceType, 2, 1});
    }

    CAuditService audit{services, notification};
    CFFIdentificationService identification{access, &notification, 1000, services};
    CRecordingPublisher persistence;
    CFakeContainer container;
    // Members are built in the order of declaration: this one needs those above it, and the two
    // services below need this one.
    CUpDownLoadEnvironment environment{communication, parameters,  services, notification, &identification,
                                       dtm,           persistence, audit,    container};
    CUploadService upload{environment};
    CDownloadService download{environment};
};
