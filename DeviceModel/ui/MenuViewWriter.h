/*
 * Declares a writer whose one public call, WriteView, produces the XML of a page. The private
 * methods narrow down step by step from page to entry to control type, and each gets the element
 * to append to as an argument. Only the layout position is kept between controls, in members that
 * WriteControls changes and the const methods read.
 */
#pragma once

#include "DeviceModel/ui/MenuItem.h"
#include "DeviceModel/ui/UIElement.h"
#include "DeviceModel/ui/UIService.h"

// The signatures need these types by reference only, so the full definitions stay out of the
// header.
class CBitEnumParameter;
class CEnumParameter;
class CNumericParameter;

// Writes the page of a menu item with all its controls. It serves one request, whose caller holds the lock of
// the store. A parameter that the store does not hold is left out; an unknown method throws.
class CMenuViewWriter
{
public:
    // Both references are kept, so the service and the store must outlive the writer.
    CMenuViewWriter(const IUIService& service, const IVirtualMemory& store)
        : m_service(service), m_store(store)
    {
    }

    // It is not const because it moves the layout position; one writer must not write two pages at
    // the same time.
    void WriteView(const IMenuItem& item, const CUIElement& parent);

private:
    using Entry = CMenuControlEntry;

    void WriteControls(const IMenuItem& item, const CUIElement& view);
    void WriteControl(const CUIElement& view, const Entry& entry) const;
    void WriteLocation(const CUIElement& control) const;

    void WriteParameterControl(const CUIElement& view, const CParameterBase* parameter,
                               const Entry& entry) const;
    void WriteInputControl(const CUIElement& view, const CPrimitiveParameter& parameter,
                           const Entry& entry) const;
    void WriteNumericControl(const CUIElement& view, const CNumericParameter& parameter,
                             const Entry& entry) const;
    void WriteOptionControl(const CUIElement& view, const CEnumParameter& parameter,
                            const Entry& entry) const;
    void WriteBitEnumControl(const CUIElement& view, const CBitEnumParameter& parameter,
                             const Entry& entry) const;
    void WriteGenericInputControl(const CUIElement& view, const CPrimitiveParameter& parameter,
                                  const Entry& entry) const;
    void WriteFloatBarControl(const CUIElement& view, const Entry& entry) const;
    void WriteCustomDialogControl(const CUIElement& view, const Entry& entry) const;

    void WriteCaptionControl(const CUIElement& view, const Entry& entry) const;
    void WriteStaticTextControl(const CUIElement& view, const Entry& entry) const;
    void WriteImageControl(const CUIElement& view, const _bstr_t& path, const _bstr_t& tag = L"") const;
    void WriteDevicePicture(const CUIElement& view) const;
    void BuildMethodControlXml(const CUIElement& view, const _bstr_t& methodName) const;

    const IUIService& m_service;
    const IVirtualMemory& m_store;

    // The place of the next control.
    bool m_doubleColumn = false;
    // True until a control has been handled in the current row; a NewRow entry sets it again.
    bool m_newRow = true;
    // Zero-based: 0 is the left column, 1 the one after NextColumn.
    long m_column = 0;
};
