#pragma once

#include "platform/com/Com.h"

class CDefaultErrorTexts;
class CFdtCommonNamespaceManager;
class CGIT;
class CLanguageSupport;
class CLogger;
class CNullNamespaceManager;
class CXMLLoader;

// The objects that exist once in the process. They are made when the library is loaded.
CLanguageSupport& GetLanguageSupport();
CXMLLoader& GetXMLLoader();
CNullNamespaceManager& GetNullNamespaceManager();            // declares no prefix
CFdtCommonNamespaceManager& GetFdtCommonNamespaceManager();  // fdt, dtmInfo, appId, func, ops
CLogger& GetLogger();
CDefaultErrorTexts& GetDefaultErrorTexts();
CGIT& GetGIT();
