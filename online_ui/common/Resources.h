#pragma once

// The ids of the library's resources; the resource compiler reads this too. The ids of a dialog's items stand
// beside its class.

#define IDD_CONTROL 104
#define IDD_ACTION_AREA 105
#define IDD_GENERIC_VIEW 106
#define IDD_IDENTIFICATION_AREA 107
#define IDD_TABBED_PAGE 111
#define IDD_TABBED_VIEW 112
#define IDD_TIMER_VIEW 206
#define IDD_BLOCK_SWITCH 207
#define IDD_BLOCK_ROOT_MENU 208
#define IDD_IDENTIFICATION_VIEW 210

#define IDB_TOOLBOX 102

#define IDI_PRINT 202
#define IDI_TO_BLOCK_LEVEL 212
#define IDI_TO_DEVICE_LEVEL 213
#define IDI_BLOCKS_FAILED 215
#define IDI_BLOCKS_RESTRICTED 216
#define IDI_WHITE 217
