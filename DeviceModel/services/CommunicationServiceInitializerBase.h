/*
 * Holds the upload and download services for derived initializers, which override Initialize to
 * fill them; the default does nothing.
 */
#pragma once

#include "DeviceModel/parameters/Initializer.h"

class IDownloadService;
class IUploadService;

// Says what an upload reads and a download writes.
class CCommunicationServiceInitializerBase : public IInitializer
{
public:
    CCommunicationServiceInitializerBase(IUploadService& uploadService, IDownloadService& downloadService)
        : m_uploadService(uploadService), m_downloadService(downloadService)
    {
    }

    void Initialize() override {}

protected:
    // References, not owned: both services must outlive the initializer.
    IUploadService& m_uploadService;
    IDownloadService& m_downloadService;
};
