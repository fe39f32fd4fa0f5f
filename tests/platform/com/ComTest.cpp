/*
 * Checks that _bstr_t converts German letters between one-byte and wide text in both directions.
 */
#include "platform/com/Com.h"

#include <gtest/gtest.h>

TEST(Com, ConvertsNarrowTexts)
{
    // The literal is split because a hexadecimal escape would swallow the following "e" as another
    // digit.
    const _bstr_t text("Gr\xF6\xDF"
                       "e");
    EXPECT_STREQ(static_cast<const wchar_t*>(text), L"Gr\u00F6\u00DFe");
    EXPECT_STREQ(static_cast<const char*>(_bstr_t(L"Gr\u00F6\u00DFe")), "Gr\xF6\xDF"
                                                                        "e");
}
