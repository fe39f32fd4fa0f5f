#pragma once

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "DeviceModel/parameters/Operations.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/NotificationSink.h"
#include "framework/foundation/UINotificationId.h"
#include "framework/foundation/XMLLoader.h"
#include "framework/foundation/XMLSelection.h"
#include "framework/foundation/XMLUtilities.h"
#include "tests/support/Text.h"

// What the user does at the pages that wait for an answer, one step for each.
namespace User
{
struct Step
{
    enum Kind
    {
        Button,      // by its tag
        MenuOption,  // a button by its position
        ListOption,  // and OK
        Input,       // and OK
        Interrupt,   // no answer: the method is cancelled from outside
        Intermezzo,  // no answer: the next step is for the same page
    };
    Kind kind;
    std::string text = {};
    size_t position = 0;
    std::function<void()> action = {};
};
using Script = std::vector<Step>;

inline Step Ok()
{
    return {Step::Button, "ok"};
}
inline Step Cancel()
{
    return {Step::Button, "cancel"};
}
inline Step Press(size_t option)  // in a menu of buttons, from 1
{
    return {Step::MenuOption, {}, option};
}
inline Step Choose(size_t option)  // from a list, from 0; also one that the list does not have
{
    return {Step::ListOption, std::to_string(option)};
}
inline Step Enter(const std::string& value)
{
    return {Step::Input, value};
}
inline Step Close()  // the user interface, which cancels its method
{
    return {Step::Interrupt};
}
inline Step Meanwhile(std::function<void()> action)  // while the page of the next step stands
{
    return {Step::Intermezzo, {}, 0, std::move(action)};
}
}  // namespace User

// A page of a method as the user has seen it.
struct ShownPage
{
    std::string userInterface;  // "*" for all
    std::string title;
    std::string text;  // the message or the prompt
    std::vector<std::string> options;
    _bstr_t xml;

    // Whether it shows the text of this key, as far as that is the same each time.
    bool Shows(const wchar_t* key) const
    {
        const std::string pattern = Text(GetLanguageText(key));
        const size_t placeholder = pattern.find("%{");
        if (placeholder != pattern.npos) return text.starts_with(pattern.substr(0, placeholder));
        return text == pattern || text.starts_with(pattern + "\nDelay for ");
    }
};

// Sits at the user interface while a method runs and answers each page at once, as the control would. A page
// that the script does not fit, or that shows a key in place of its text, fails the test. All notifications
// but the pages are passed on.
class CScriptedUser : public INotificationSink
{
public:
    explicit CScriptedUser(INotificationSink& others) : m_others(others) {}

    void Begin(IOperations& operations, const User::Script& script)
    {
        m_operations = &operations;
        m_script.assign(script.begin(), script.end());
        m_pages.clear();
    }
    size_t GetUnusedSteps() const { return m_script.size(); }
    const std::vector<ShownPage>& GetPages() const { return m_pages; }  // a countdown has one for each second

    // Whether the pages were those of these keys and no others. Here a whole countdown is one page.
    testing::AssertionResult HasSeen(const std::vector<const wchar_t*>& keys) const
    {
        size_t next = 0;
        for (const ShownPage& page : m_pages)
        {
            if (IsTick(page)) continue;
            if (next == keys.size() || !page.Shows(keys[next]))
                return testing::AssertionFailure()
                       << "page " << next << " is not " << (next < keys.size() ? Text(keys[next]) : "the end")
                       << " but: " << page.text;
            ++next;
        }
        if (next < keys.size()) return testing::AssertionFailure() << "no page for " << Text(keys[next]);
        return testing::AssertionSuccess();
    }

    void NotifyControl(const _bstr_t& name, long id, const _bstr_t& text) override
    {
        if (id == UINotifyMethodPage)
            OnPage(name, text);
        else
            m_others.NotifyControl(name, id, text);
    }
    void NotifyAllControls(long id, const _bstr_t& text) override { NotifyControl(L"*", id, text); }

private:
    static std::string Read(IXMLDOMNode* page, const wchar_t* selection)
    {
        return Text(CXMLUtilities::GetNodeValue(page, selection, false));
    }

    static long GetRemainingSeconds(const ShownPage& page)  // 0 where it is no countdown
    {
        constexpr std::string_view Lead = "Delay for ";
        const size_t place = page.text.rfind(Lead);
        return place == page.text.npos ? 0 : std::atol(page.text.c_str() + place + Lead.size());
    }

    bool IsTick(const ShownPage& page) const
    {
        return &page != &m_pages.front() && GetRemainingSeconds(*(&page - 1)) > 1 &&
               GetRemainingSeconds(page);
    }

    void OnPage(const _bstr_t& userInterface, const _bstr_t& xml)
    {
        const IXMLDOMDocument2Ptr page = LoadXml(xml);
        ShownPage shown{Text(userInterface),
                        Read(page, L"//FdtCaptionControl/@label"),
                        Read(page, L"/MethodPage/ControlData/@label"),
                        {},
                        xml};
        if (const IXMLDOMNodePtr list = SelectNode(page, L"//FdtComboBoxControl[@tag='user_selection']"))
        {
            shown.text = Read(list, L"@label");
            for (const IXMLDOMNodePtr& caption : SelectNodes(list, L".//Choice/@caption"))
                shown.options.push_back(Text(GetNodeValue(caption)));
        }
        else if (!SelectNode(page, L"//FdtButtonControl[@tag='ok']"))
        {
            for (const IXMLDOMNodePtr& tag : SelectNodes(page, L"//FdtButtonControl/@tag"))
                shown.options.push_back(Text(GetNodeValue(tag)));
        }
        m_pages.push_back(shown);
        EXPECT_EQ(Text(xml).find("##"), std::string::npos) << Text(xml);

        if (SelectNode(page, L"//Response/@clicked") && !Answer(page, shown))
        {
            ADD_FAILURE() << "The script has no step for this page: " << shown.text;
            m_operations->CancelMethod();
        }
    }

    bool Answer(IXMLDOMDocument2* page, const ShownPage& shown)
    {
        if (m_script.empty()) return false;
        const User::Step step = std::move(m_script.front());
        m_script.pop_front();

        const bool isList = SelectNode(page, L"//Response/Value[@tag='user_selection']");
        const bool isInput = !isList && SelectNode(page, L"//Response/Value");
        std::string button = "ok";
        switch (step.kind)
        {
        case User::Step::Intermezzo:
            step.action();
            return Answer(page, shown);
        case User::Step::Interrupt:
            return m_operations->CancelMethod();
        case User::Step::Button:
            button = step.text;
            break;
        case User::Step::MenuOption:
            if (step.position - 1 >= shown.options.size()) return false;
            button = shown.options[step.position - 1];
            break;
        case User::Step::ListOption:
        case User::Step::Input:
            if (step.kind == User::Step::Input ? !isInput : !isList) return false;
            if (Read(page, L"/MethodPage/ControlData/@enabled") == "0") return false;
            CXMLUtilities::SetNodeValue(page, L"//Response/Value/@value", step.text.c_str());
        }
        if (!SelectNodeByAttribute(page, L"//FdtButtonControl", L"tag", button.c_str())) return false;
        CXMLUtilities::SetNodeValue(page, L"//Response/@clicked", button.c_str());
        return m_operations->MethodResponse(GetXml(page));
    }

    INotificationSink& m_others;
    IOperations* m_operations = nullptr;
    std::deque<User::Step> m_script;
    std::vector<ShownPage> m_pages;
};
