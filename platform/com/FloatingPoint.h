#pragma once

// While it lives, the thread calculates as Windows sets up every thread: no errors, 53 bits. A caller's own
// settings and flags come back afterwards, so that what we calculated ends no program that has these errors
// reported.
class CUsualFloatingPoint
{
public:
    CUsualFloatingPoint();
    ~CUsualFloatingPoint();
    CUsualFloatingPoint(const CUsualFloatingPoint&) = delete;
    CUsualFloatingPoint& operator=(const CUsualFloatingPoint&) = delete;

private:
    unsigned char m_x87[28];  // control, status, tags and the last instruction
    unsigned m_sse;
};
