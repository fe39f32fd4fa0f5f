#pragma once

#include "DeviceModel/parameters/ValueWrapper.h"

// Milliseconds (four octets) and days (two), the most significant octet first.
class CDayTimeValueWrapper : public CValueWrapper
{
public:
    void SetTime(DWORD milliseconds, WORD days)
    {
        const BYTE octets[] = {static_cast<BYTE>(milliseconds >> 24), static_cast<BYTE>(milliseconds >> 16),
                               static_cast<BYTE>(milliseconds >> 8),  static_cast<BYTE>(milliseconds),
                               static_cast<BYTE>(days >> 8),          static_cast<BYTE>(days)};
        Write(0, octets);
        Announce();
    }

protected:
    CDayTimeValueWrapper(EValueType type, ParameterID id, IVirtualMemory& store)
        : CValueWrapper(type, 6, id, store)
    {
    }

    double GetNumber(NumberAccess access) const override
    {
        const std::span<const BYTE> octets = GetOctets(CurrentImage);
        if (access == AsDays) return octets[4] << 8 | octets[5];
        if (access != AsMilliseconds) return CValueWrapper::GetNumber(access);
        return static_cast<DWORD>(octets[0] << 24 | octets[1] << 16 | octets[2] << 8 | octets[3]);
    }
    void SetNumber(NumberAccess access, double value) override
    {
        if (access == AsDays) return SetTime(GetMilliseconds(), static_cast<WORD>(value));
        if (access != AsMilliseconds) return CValueWrapper::SetNumber(access, value);
        SetTime(static_cast<DWORD>(value), GetDays());
    }
};
