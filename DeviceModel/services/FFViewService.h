#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "DeviceModel/commands/FFCommand.h"

class CFFCommunicationService;

DWORD NextViewCommandId();  // far above the commands of the device's table

// Parameters of a block that the device publishes together, in one object or several successive ones.
class CFFView
{
public:
    CFFView(const _bstr_t& vfdTag, WORD objectIndex, CFFCommunicationService& communication,
            const _bstr_t& name);

    void AddParameter(ParameterID id);  // whenever the first one comes again, the next object begins
    void Read() const;                  // one request for each object

    _bstr_t GetName() const { return m_name; }
    WORD GetLastIndex() const { return m_objectIndex + m_readCommands.size() - 1; }

private:
    void BeginObject();

    const _bstr_t m_vfdTag;
    const WORD m_objectIndex;  // of the first object
    CFFCommunicationService& m_communication;
    const _bstr_t m_name;
    ParameterID m_firstParameter = 0;
    std::vector<CCommandIdentifier> m_readCommands;  // one for each object
    std::shared_ptr<CFFCommand> m_readCommand;       // of the last object
    std::shared_ptr<CFFCommand> m_writeCommand;
};

// What the view service looks up throws ErrorMissingElement when it has not been declared.
class CFFBlock
{
public:
    CFFBlock(const _bstr_t& vfdTag, WORD viewsIndex) : m_vfdTag(vfdTag), m_viewsIndex(viewsIndex) {}

    // Gives the first view with this number.
    const CFFView& AddView(WORD number, CFFCommunicationService& communication, const _bstr_t& name);
    CFFView& GetView(WORD number);
    CFFView& GetView(const _bstr_t& name);

private:
    const _bstr_t m_vfdTag;
    const WORD m_viewsIndex;  // of the first object of view 1; the others follow
    std::map<WORD, CFFView> m_views;
};

class CFFVFD
{
public:
    explicit CFFVFD(const _bstr_t& vfdTag) : m_vfdTag(vfdTag) {}

    void DeclareBlock(WORD blockIndex, WORD viewsIndex);
    CFFBlock& GetBlock(WORD blockIndex);

private:
    const _bstr_t m_vfdTag;
    std::map<WORD, CFFBlock> m_blocks;
};

// Reads the views of the device by their names.
class CFFViewService
{
public:
    explicit CFFViewService(CFFCommunicationService& communication) : m_communication(communication) {}
    CFFViewService(const CFFViewService&) = delete;
    CFFViewService& operator=(const CFFViewService&) = delete;

    // The first declaration of a thing holds. The objects of a view follow those of the view before it:
    // declare a view when that one has all its parameters.
    void DeclareVFD(const _bstr_t& vfdTag);
    void DeclareBlock(const _bstr_t& vfdTag, WORD blockIndex, WORD viewsIndex);
    void DeclareView(const _bstr_t& vfdTag, WORD blockIndex, WORD viewNumber, const _bstr_t& name);
    void AddViewParameter(const _bstr_t& vfdTag, WORD blockIndex, WORD viewNumber, ParameterID id);
    CFFVFD& GetVFD(const _bstr_t& vfdTag);

    void ReadView(const _bstr_t& name) const;  // an unknown name reads nothing

private:
    CFFCommunicationService& m_communication;
    std::map<std::wstring, CFFVFD, std::less<>> m_vfds;
    std::map<std::wstring, const CFFView*, std::less<>> m_views;
};
