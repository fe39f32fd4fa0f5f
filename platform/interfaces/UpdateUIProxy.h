#pragma once

// COM carries IUpdateUI between apartments only where a satellite library has registered it. Elsewhere this
// gives the calling apartment a proxy of our own, without a word in the registry; both ends of a call need
// it. COM cannot be made to forget a proxy, so the module then stays loaded. Throws _com_error.
void ProvideUpdateUIProxy();
