#pragma once

#include <map>

#include "DeviceModel/capabilities/CffSection.h"

inline constexpr CffHeader VfdOdDirectoryHeader{L"[VFD", L"OD Directory]"};
inline constexpr CffHeader VfdChannelsHeader{L"[VFD", L"Channels]"};
inline constexpr CffHeader ResourceBlockDefaultsHeader{L"[VFD", L"Resource Block Defaults]"};

// [VFD 2 OD Directory]: where the blocks and what belongs to them begin.
class CVfdOdDirectory : public CNumberedCffSection<VfdOdDirectoryHeader>
{
public:
    CVfdOdDirectory();

    BYTE GetVfdNumber() const { return GetKey(); }
};

// [VFD 2 Channels]; keeps the last one.
class CVfdChannels : public CNumberedCffSection<VfdChannelsHeader>
{
public:
    CVfdChannels();

    BYTE GetVfdNumber() const { return GetKey(); }
};

// [VFD 2 Resource Block Defaults]: among them the identity of the device.
class CVfdResourceBlockDefaults : public CNumberedCffSection<ResourceBlockDefaultsHeader>
{
public:
    CVfdResourceBlockDefaults();

    WORD GetVfdNumber() const { return GetKey(); }
};

enum CffBlockType : DWORD
{
    CffResourceBlock = 1,
    CffFunctionBlock,
    CffTransducerBlock,
};

// [VFD 2 Resource Block], [VFD 2 Function Block 1], [VFD 2 Transducer Block 1]
class CPermanentBlock : public CCffSection
{
public:
    // The last digit of the number counts.
    struct Id
    {
        CffBlockType type;
        BYTE number;

        bool operator==(const Id&) const = default;
    };

    CPermanentBlock();

    static std::optional<Id> FindId(std::wstring_view line);  // nothing where the line names no block
    WORD GetKey() const { return GetBlockIndex(); }

    DWORD GetBlockType() const { return m_type; }
    WORD GetBlockIndex() const { return GetNumber(L"Block_Index"); }
    WORD GetProfile() const { return GetNumber(L"Profile"); }

private:
    bool ParseHeader(std::wstring_view line) override;

    DWORD m_type = 0;
};

// The application of the device: its blocks. Empty until a file has been read.
class CFBAP
{
public:
    using VfdOdDirectories = std::map<WORD, CVfdOdDirectory>;                 // by VFD
    using Blocks = std::map<WORD, CPermanentBlock>;                           // by object index
    using ResourceBlockDefaults = std::map<WORD, CVfdResourceBlockDefaults>;  // by VFD

    void SetVfdOdDirectories(VfdOdDirectories directories) { m_odDirectories = std::move(directories); }
    void SetBlocks(Blocks blocks) { m_blocks = std::move(blocks); }
    void SetResourceBlockDefaults(ResourceBlockDefaults defaults) { m_defaults = std::move(defaults); }

    const Blocks& GetBlocks() const { return m_blocks; }
    const ResourceBlockDefaults& GetResourceBlockDefaults() const { return m_defaults; }

private:
    VfdOdDirectories m_odDirectories;
    Blocks m_blocks;
    ResourceBlockDefaults m_defaults;
};
