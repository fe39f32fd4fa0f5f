#pragma once

// Runs the body of something that Windows calls: a window procedure, a hook. No exception may pass through
// Windows, and this is where they end. Whoever wants a failure logged catches it before.
template <class Body>
void RunCallback(Body&& body) noexcept
{
    try
    {
        body();
    }
    catch (...)
    {
    }
}
