#pragma once

namespace Bench
{
// Wine opens a pipe for each apartment that offers an interface, never closes it, and hangs the process at
// the 64th. Calls within a process do not need that pipe, so after this call only the calling thread and the
// multi-threaded apartment get one. For test programs and the bench, never for the product; call it on the
// main thread. On Windows, and a second time, it does nothing.
void LiftApartmentLimit();
}  // namespace Bench
