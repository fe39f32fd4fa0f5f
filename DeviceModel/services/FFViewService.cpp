/*
 * Builds a tree of VFDs, their blocks and the views of each block, and reads a view by its name.
 * Every object of a view gets a read and a write command, which are registered with the command
 * assembler as parameters are added. Declarations go from the outside in: VFD, block, view, then
 * its parameters, since each step looks up the one before and throws if it is missing. ReadView
 * skips the tree and uses an index of names that points to the views in it.
 */
#include "DeviceModel/services/FFViewService.h"

#include <algorithm>
#include <atomic>

#include "DeviceModel/commands/FFCommunicationService.h"
#include "DeviceModel/commands/ReadList.h"
#include "framework/foundation/BaseException.h"
#include "framework/foundation/StringUtilities.h"
#include "framework/foundation/TextFormatter.h"

// The first id given out is 0xF0000001, as the counter is raised before it is returned. It is
// shared by all views and atomic, so no two commands get the same id.
DWORD NextViewCommandId()
{
    static std::atomic<DWORD> last = 0xF0000000;
    return ++last;
}

CFFView::CFFView(const _bstr_t& vfdTag, WORD objectIndex, CFFCommunicationService& communication,
                 const _bstr_t& name)
    : m_vfdTag(vfdTag), m_objectIndex(objectIndex), m_communication(communication), m_name(name)
{
}

// The first parameter marks where an object starts. Adding 10, 11, 12, 10, 11, 12 gives two
// objects of three items each; the second 10 opens the second object. Within one object the first
// parameter can therefore not occur twice.
void CFFView::AddParameter(ParameterID id)
{
    if (m_readCommands.empty()) m_firstParameter = id;
    if (id == m_firstParameter) BeginObject();
    m_readCommand->AddItem(id);
    m_writeCommand->AddItem(id);
}

void CFFView::BeginObject()
{
    // Must be worked out before the new command is counted. For a view at index 100 without
    // objects the last index is 99, so the first object gets 100 and the next 101.
    const WORD index = GetLastIndex() + 1;
    m_readCommand = std::make_shared<CFFCommand>(NextViewCommandId(), m_vfdTag, index, CommandAccess::Read);
    m_writeCommand = std::make_shared<CFFCommand>(NextViewCommandId(), m_vfdTag, index, CommandAccess::Write);
    m_readCommands.push_back(m_readCommand->GetIdentifier());
    // Registered while still empty; AddParameter fills both commands afterwards through the shared
    // pointers.
    m_communication.GetCommandAssembler().AddCommand(m_readCommand);
    m_communication.GetCommandAssembler().AddCommand(m_writeCommand);
}

void CFFView::Read() const
{
    // Needs a name although nothing uses it: a temporary would be destroyed before the first
    // command runs.
    const CReadList withoutUnits(m_communication, {}, CReadList::WithoutUnits);
    for (const CCommandIdentifier command : m_readCommands) m_communication.ExecuteCommand(command);
}

const CFFView& CFFBlock::AddView(WORD number, CFFCommunicationService& communication, const _bstr_t& name)
{
    if (const auto known = m_views.find(number); known != m_views.end()) return known->second;
    // View 1 starts at the index of the block, any other behind its predecessor. With 100 as the
    // block's index and two objects in view 1, view 2 starts at 102. The number is fixed here for
    // good, so objects added to view 1 later would overlap with view 2. A gap in the numbers makes
    // GetView throw.
    const WORD objectIndex = number == 1 ? m_viewsIndex : GetView(number - 1).GetLastIndex() + 1;
    return m_views.try_emplace(number, m_vfdTag, objectIndex, communication, name).first->second;
}

CFFView& CFFBlock::GetView(WORD number)
{
    const auto view = m_views.find(number);
    if (view != m_views.end()) return view->second;
    throw CBaseException("CFFBlock::GetView", ErrorMissingElement,
                         FormatText(L"The specified view (view id = %d) not found.", {number}));
}

// Searches in the order of the view numbers. An empty name finds nothing, so views without a name
// are not mistaken for a match.
CFFView& CFFBlock::GetView(const _bstr_t& name)
{
    const auto view = std::ranges::find_if(m_views, [&](auto& each)
                                           { return name.length() && each.second.GetName() == name; });
    if (view != m_views.end()) return view->second;
    throw CBaseException("CFFBlock::GetView", ErrorMissingElement,
                         FormatText(L"The specified view (view name = \"%s\") not found.", {name}));
}

void CFFVFD::DeclareBlock(WORD blockIndex, WORD viewsIndex)
{
    m_blocks.try_emplace(blockIndex, m_vfdTag, viewsIndex);
}

CFFBlock& CFFVFD::GetBlock(WORD blockIndex)
{
    const auto block = m_blocks.find(blockIndex);
    if (block != m_blocks.end()) return block->second;
    throw CBaseException("CFFVFD::GetBlock", ErrorMissingElement,
                         FormatText(L"The specified block (VFD tag = %s, Block Index = %d) not found.",
                                    {m_vfdTag, blockIndex}));
}

void CFFViewService::DeclareVFD(const _bstr_t& vfdTag)
{
    m_vfds.try_emplace(std::wstring(ToView(vfdTag)), vfdTag);
}

void CFFViewService::DeclareBlock(const _bstr_t& vfdTag, WORD blockIndex, WORD viewsIndex)
{
    GetVFD(vfdTag).DeclareBlock(blockIndex, viewsIndex);
}

void CFFViewService::DeclareView(const _bstr_t& vfdTag, WORD blockIndex, WORD viewNumber, const _bstr_t& name)
{
    const CFFView& view = GetVFD(vfdTag).GetBlock(blockIndex).AddView(viewNumber, m_communication, name);
    // The pointer stays valid because a map does not move its elements when others are inserted.
    // Names are shared by all blocks and VFDs: if two views have the same name, ReadView reads the
    // one declared first.
    if (view.GetName().length()) m_views.try_emplace(std::wstring(ToView(view.GetName())), &view);
}

void CFFViewService::AddViewParameter(const _bstr_t& vfdTag, WORD blockIndex, WORD viewNumber, ParameterID id)
{
    GetVFD(vfdTag).GetBlock(blockIndex).GetView(viewNumber).AddParameter(id);
}

void CFFViewService::ReadView(const _bstr_t& name) const
{
    const auto view = m_views.find(ToView(name));
    if (view != m_views.end()) view->second->Read();
}

CFFVFD& CFFViewService::GetVFD(const _bstr_t& vfdTag)
{
    const auto vfd = m_vfds.find(ToView(vfdTag));
    if (vfd != m_vfds.end()) return vfd->second;
    throw CBaseException("CFFViewService::GetVFD", ErrorMissingElement,
                         FormatText(L"The specified VFD (VFD tag = %s) not found.", {vfdTag}));
}
