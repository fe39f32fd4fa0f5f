#pragma once

#include <functional>

#include "DeviceModel/management/BusInfoDocument.h"
#include "framework/dtm/BusInformation.h"

class CCffExtractor;
class CFFMIBCache;
class IDTMNotification;
class INotificationSink;
class IParameters;

// The FF H1 bus information of the DTM's own device: a template, filled from the capabilities file and from
// the device's management information. Once it is set up, any thread may use it.
class CFFBusInfoBuilder : public CBusInformation
{
public:
    // A template that cannot be loaded is logged and leaves the builder without a document.
    explicit CFFBusInfoBuilder(const _bstr_t& templatePath = L".\\XML\\FdtFFH1ManagementTemplate.xml");

    // A build needs the first two. The others hear of its progress.
    void SetDeviceModel(const IParameters* parameters, CFFMIBCache* cache);
    void SetCffExtractor(const CCffExtractor* capabilities) { m_capabilities = capabilities; }
    void SetDTMCore(IDTMNotification* frame) { m_frame = frame; }
    void SetUIManager(INotificationSink* userInterfaces) { m_userInterfaces = userInterfaces; }

    // False after a failure, which is logged; what has been written by then stays, unless the device had been
    // read before. A build that does not read the device gives way to any other: true when it meets one,
    // false when one interrupts it.
    bool BuildBusInformation(bool readFromDevice);

    // The node address stands twice: as the address of the device on its link, and as the one that the device
    // reports. The getters throw for a value that is no octet.
    void SetNodeId(DWORD address);
    BYTE GetNodeId() const;
    void SetThisNode(DWORD address);
    BYTE GetThisNode() const;
    void SetPdTag(const _bstr_t& tag);

    void ReadFromXML(const _bstr_t& text) override;  // an empty text changes nothing
    void Parse(const _bstr_t& text) override;        // a text that is no XML leaves no document
    _bstr_t WriteBusInformation() const override;
    bool IsEqual(const CBusInformation& other) const override;  // throws std::bad_cast for another class
    std::unique_ptr<CBusInformation> Clone() const override;
    IXMLDOMNodePtr GetClonedNode() const override;

private:
    bool Build(CBusInfoClaim& claim, bool readFromDevice, const std::function<void(short)>& report);
    void ReportProgressToFrame(short percent, bool show) const;
    void ReportProgressToControls(short percent) const;

    CBusInfoDocument m_document;
    const IParameters* m_parameters = nullptr;
    CFFMIBCache* m_cache = nullptr;
    const CCffExtractor* m_capabilities = nullptr;
    IDTMNotification* m_frame = nullptr;
    INotificationSink* m_userInterfaces = nullptr;
};
