#include "framework/foundation/ProcessObjects.h"

#include "framework/foundation/DefaultErrorTexts.h"
#include "framework/foundation/GIT.h"
#include "framework/foundation/LanguageSupport.h"
#include "framework/foundation/Logger.h"
#include "framework/foundation/NamespaceManager.h"
#include "framework/foundation/XMLLoader.h"

namespace
{
// The order of the lines is the order in which they are made; they go in reverse.
CLanguageSupportImpl LanguageSupport;
CXMLLoaderImpl XMLLoader;
CNullNamespaceManager NullNamespaceManager;
CFdtCommonNamespaceManager FdtCommonNamespaceManager;
CDefaultLogger DefaultLogger;
CDefaultErrorTextsImpl DefaultErrorTexts;
CGIT GlobalInterfaceTable;
}  // namespace

CLanguageSupport& GetLanguageSupport()
{
    return LanguageSupport;
}
CXMLLoader& GetXMLLoader()
{
    return XMLLoader;
}
CNullNamespaceManager& GetNullNamespaceManager()
{
    return NullNamespaceManager;
}
CFdtCommonNamespaceManager& GetFdtCommonNamespaceManager()
{
    return FdtCommonNamespaceManager;
}
CLogger& GetLogger()
{
    return DefaultLogger;
}
CDefaultErrorTexts& GetDefaultErrorTexts()
{
    return DefaultErrorTexts;
}
CGIT& GetGIT()
{
    return GlobalInterfaceTable;
}
