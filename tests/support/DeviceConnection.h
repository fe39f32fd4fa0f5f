#pragma once

#include "DeviceModel/commands/BaseLibraryInterfaces.h"
#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/parameters/Parameters.h"
#include "tests/support/H1Connection.h"
#include "tests/support/RecordingNotification.h"
#include "tests/support/RecordingServices.h"
#include "tests/support/RecordingSink.h"

// What a device model needs to read and write parameters of the simulated positioner. The data sets are empty
// and there are no commands yet.
class CDeviceConnection : public CH1Connection
{
public:
    CDeviceConnection()
    {
        parameters.Register(&offline, OfflineDataSet);
        parameters.Register(&online, OnlineDataSet);
        parameters.Select(OnlineDataSet);
        communication.SetBaseLibraryInterfaces(CFFBaseLibraryInterfaces(
            &access, {&notification, &userInterfaces, nullptr, nullptr, nullptr, &dtm, nullptr}));
        access.SetTimeouts(30000, 30000, 30000);  // as the DTM does it: the service has set short ones
    }

    CRecordingServices services;
    CRecordingNotification notification;
    CRecordingSink userInterfaces;
    CVirtualMemory offline{nullptr, nullptr, L"OfflineParameters", false};
    CVirtualMemory online{nullptr, &services, L"OnlineParameters", true};
    CParameters parameters;
    CFFCommunicationService communication{parameters, &notification, services, &userInterfaces};
};
