#pragma once

#include <vector>

#include "DeviceModel/parameters/ParameterTypes.h"

class IUIService;
class IUserInformation;

// An entry of a navigation tree, with the parameters that its view shows.
struct PrintedPage
{
    _bstr_t label;
    std::vector<ParameterID> parameters;
    std::vector<PrintedPage> children;
};

// The pages of a user interface. Each question is answered anew: what a page shows follows the values.
class CPrintedPages
{
public:
    CPrintedPages(IUIService& uiService, const IUserInformation& user, const _bstr_t& progId,
                  DataSetId dataSet)
        : m_uiService(uiService), m_user(user), m_progId(progId), m_dataSet(dataSet)
    {
    }

    std::vector<PrintedPage> GetPages() const;
    std::vector<ParameterID> GetParameters() const;  // of all pages

private:
    PrintedPage GetPage(IXMLDOMNode* entry) const;

    IUIService& m_uiService;
    const IUserInformation& m_user;
    const _bstr_t m_progId;
    const DataSetId m_dataSet;
};
