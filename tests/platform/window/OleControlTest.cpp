#include "platform/window/OleControl.h"

#include <gmock/gmock.h>

#include "bench/screen/ControlWindow.h"
#include "platform/window/Gdi.h"

_COM_SMARTPTR_TYPEDEF(IStorage, __uuidof(IStorage));

namespace
{
class CBlankControl : public COleControl
{
public:
    CBlankControl() : COleControl(CLSID_NULL, 1) {}

    using COleControl::GetHandle;
};

class OleControl : public testing::Test
{
protected:
    HRESULT Do(LONG verb) { return control.DoVerb(verb, nullptr, nullptr, 0, nullptr, nullptr); }
    std::pair<long, long> GetExtent()
    {
        SIZEL extent = {};
        EXPECT_EQ(control.GetContentExtent(&extent), S_OK);
        return {extent.cx, extent.cy};
    }
    void SetExtent(SIZEL extent) { EXPECT_EQ(control.SetContentExtent(&extent), S_OK); }

    CBlankControl& control = *new CBlankControl;
    IUnknownPtr reference{control.GetOwnUnknown(), false};
};
}  // namespace

TEST_F(OleControl, AnswersAllThatAContainerAsksFor)
{
    for (const IID& id :
         {IID_IViewObjectEx, IID_IViewObject2, IID_IViewObject, IID_IOleInPlaceObjectWindowless,
          IID_IOleInPlaceObject, IID_IOleWindow, IID_IOleInPlaceActiveObject, IID_IOleControl, IID_IOleObject,
          IID_IPersistStreamInit, IID_IPersist, IID_ISpecifyPropertyPages, IID_IQuickActivate,
          IID_IPersistStorage, IID_IDataObject, IID_IProvideClassInfo, IID_IProvideClassInfo2})
    {
        IUnknownPtr found;
        EXPECT_EQ(reference->QueryInterface(id, reinterpret_cast<void**>(&found)), S_OK)
            << std::hex << id.Data1;
    }
}

TEST_F(OleControl, HasAWindowWhileItIsActiveInPlace)
{
    EXPECT_EQ(Do(OLEIVERB_SHOW), E_UNEXPECTED);

    Bench::CControlWindow host(reference, {300, 200});
    const HWND first = host.GetControlWindow();
    EXPECT_EQ(GetParent(first), host.GetHandle());
    host.Resize({500, 250});
    EXPECT_EQ(GetClientSize(first).cx, 500);

    EXPECT_EQ(Do(OLEIVERB_HIDE), S_OK);
    EXPECT_FALSE(IsWindowVisible(first));
    EXPECT_EQ(Do(OLEIVERB_UIACTIVATE), S_OK);
    EXPECT_TRUE(IsWindowVisible(first));
    EXPECT_EQ(GetFocus(), first);
    EXPECT_EQ(Do(OLEIVERB_PROPERTIES), E_NOTIMPL);

    control.InPlaceDeactivate();
    EXPECT_FALSE(IsWindow(first));
    EXPECT_EQ(Do(OLEIVERB_INPLACEACTIVATE), S_OK);
    EXPECT_TRUE(IsWindowVisible(host.GetControlWindow()));

    host.Destroy();
    EXPECT_EQ(control.GetHandle(), nullptr);
    host.Close();
    EXPECT_EQ(reference.Detach()->Release(), 0u);
}

TEST_F(OleControl, LeavesNoFocusInAHiddenField)
{
    const Bench::CControlWindow host(reference, {300, 200});
    const HWND field = CreateChildWindow(control.GetHandle(), {.className = WC_EDITW});
    SetFocus(field);
    ASSERT_EQ(GetFocus(), field);
    Do(OLEIVERB_HIDE);
    EXPECT_NE(GetFocus(), field);
}

TEST_F(OleControl, ShowsOnlyWhatTheContainerDoesNotClip)
{
    const Bench::CControlWindow host(reference, {300, 200});
    const RECT position = {-20, 10, 180, 110};
    const RECT clip = {0, 0, 300, 60};
    control.SetObjectRects(&position, &clip);
    RECT seen = {};
    GetWindowRgnBox(control.GetHandle(), &seen);
    EXPECT_THAT(seen, testing::FieldsAre(20, 0, 200, 50));

    control.SetObjectRects(&position, &position);
    EXPECT_EQ(GetWindowRgnBox(control.GetHandle(), &seen), ERROR);
}

TEST_F(OleControl, AsksForTheSizeOfItsDialog)
{
    const Bench::CTopWindow top({100, 100});
    CDialog dialog;
    dialog.Create(1, top.GetHandle());
    const int pixelsPerInch = GetDeviceCaps(CClientDC(nullptr), LOGPIXELSX);
    EXPECT_EQ(MulDiv(GetExtent().first, pixelsPerInch, 2540), GetClientSize(dialog.GetHandle()).cx);
    EXPECT_EQ(MulDiv(GetExtent().second, pixelsPerInch, 2540), GetClientSize(dialog.GetHandle()).cy);
}

TEST_F(OleControl, StoresItsExtent)
{
    IStoragePtr storage;
    ASSERT_EQ(
        StgCreateDocfile(nullptr, STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE, 0, &storage),
        S_OK);
    SetExtent({1234, 567});
    EXPECT_EQ(control.Save(storage.GetInterfacePtr(), TRUE), S_OK);
    SetExtent({1, 1});
    EXPECT_EQ(control.Load(storage.GetInterfacePtr()), S_OK);

    IStreamPtr empty;
    ASSERT_EQ(CreateStreamOnHGlobal(nullptr, TRUE, &empty), S_OK);
    EXPECT_EQ(control.Load(empty.GetInterfacePtr()), STG_E_READFAULT);
    EXPECT_THAT(GetExtent(), testing::Pair(1234, 567));
}

TEST_F(OleControl, GivesAPictureOfItsExtent)
{
    SetExtent({1234, 567});
    FORMATETC format = {CF_METAFILEPICT, nullptr, DVASPECT_CONTENT, -1, TYMED_MFPICT};
    STGMEDIUM medium = {};
    ASSERT_EQ(control.GetData(&format, &medium), S_OK);
    const METAFILEPICT picture = *static_cast<METAFILEPICT*>(GlobalLock(medium.hMetaFilePict));
    GlobalUnlock(medium.hMetaFilePict);
    EXPECT_EQ(picture.xExt, 1234);
    EXPECT_EQ(GetObjectType(picture.hMF), DWORD(OBJ_METAFILE));
    ReleaseStgMedium(&medium);

    format.cfFormat = CF_TEXT;
    EXPECT_EQ(control.GetData(&format, &medium), DV_E_FORMATETC);
}
