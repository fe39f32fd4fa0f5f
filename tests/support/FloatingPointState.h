#pragma once

#include <xmmintrin.h>

// How a frame application has set up the processor, and the flags of its last calculations.
struct FloatingPointState
{
    unsigned short control = 0;
    unsigned short status = 0;
    unsigned sse = 0;

    bool operator==(const FloatingPointState&) const = default;
};

constexpr FloatingPointState ReportsErrors = {0x1372, 0, 0x1900};  // as the runtimes of some compilers do
constexpr FloatingPointState Of24Bits = {0x7F, 0, 0x1F80};         // as old Direct3D leaves it

inline FloatingPointState GetFloatingPointState()
{
    FloatingPointState state{.sse = _mm_getcsr()};
    asm volatile("fnstcw %0\n\tfnstsw %1" : "=m"(state.control), "=m"(state.status));
    return state;
}

// For as long as it lives.
class CScopedFloatingPointState
{
public:
    explicit CScopedFloatingPointState(const FloatingPointState& state) { Set(state); }
    CScopedFloatingPointState(const CScopedFloatingPointState&) = delete;
    CScopedFloatingPointState& operator=(const CScopedFloatingPointState&) = delete;
    ~CScopedFloatingPointState() { Set(m_former); }

private:
    static void Set(const FloatingPointState& state)
    {
        asm volatile("fnclex\n\tfldcw %0" : : "m"(state.control));
        _mm_setcsr(state.sse);
    }

    const FloatingPointState m_former = GetFloatingPointState();
};
