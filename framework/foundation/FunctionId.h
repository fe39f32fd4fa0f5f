#pragma once

// The functions by which the frame application opens and prints the DTM's user interfaces.
enum FunctionId : long
{
    FunctionOfflineParameterize = 2,  // this DTM does not offer it
    FunctionOnlineParameterize = 3,
    FunctionAbout = 10,
    FunctionUnlistedOnlineUI = 200,  // never in the frame's menu
};
