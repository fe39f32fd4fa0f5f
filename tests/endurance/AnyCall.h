#pragma once

#include <string>
#include <vector>

#include "platform/com/Com.h"
#include "tests/endurance/Dice.h"

// What callers have at hand: the frame's documents, and all that the DTM has ever answered.
class CArguments
{
public:
    explicit CArguments(const _bstr_t& systemTag);

    std::vector<IUnknownPtr> objects;  // null among them

    _bstr_t PickText(const std::string& name, CDice& dice) const;  // mostly one that fits the argument's name
    long PickNumber(const std::string& name, CDice& dice) const;
    void Keep(const _bstr_t& text, CDice& dice);

private:
    std::vector<std::pair<std::string, _bstr_t>> m_fitting;
    std::vector<_bstr_t> m_texts;
};

// Calls a method of an interface that frames, parents and user interfaces know, as its type information
// describes it. Gives what was called.
std::string CallAnything(const IUnknownPtr& object, CArguments& arguments, CDice& dice);
