#include "platform/com/Com.h"

#include <cstdio>

// Stands in for the frame application that a user has running: it registers type libraries, so that COM can
// carry their interfaces between apartments, and it keeps Wine's desktop open until the session ends.
int main(int argc, char** argv)
{
    CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    for (int i = 1; i < argc; ++i)
    {
        ITypeLibPtr library;
        const HRESULT result = LoadTypeLibEx(_bstr_t(argv[i]), REGKIND_REGISTER, &library);
        if (FAILED(result))
        {
            printf("%s cannot be registered: error %lx\n", argv[i], result);
            return 1;
        }
    }
    CoUninitialize();

    GetDesktopWindow();  // starts it
    puts("ready");
    fflush(stdout);
    Sleep(INFINITE);
}
