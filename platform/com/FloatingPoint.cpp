#include "platform/com/FloatingPoint.h"

#include <xmmintrin.h>

// Instructions, since the runtime's fesetenv never restores the SSE half. In a file of their own: inlined,
// they could stand between a calculation and its result.

CUsualFloatingPoint::CUsualFloatingPoint() : m_sse(_mm_getcsr())
{
    constexpr unsigned short Usual = 0x27F;
    asm volatile("fnstenv %0\n\tfninit\n\tfldcw %1" : "=m"(m_x87) : "m"(Usual));
    _mm_setcsr(0x1F80);
}

CUsualFloatingPoint::~CUsualFloatingPoint()
{
    asm volatile("fldenv %0" : : "m"(m_x87));
    _mm_setcsr(m_sse);
}
