#pragma once

#include <string>

#include "tests/endurance/Place.h"

// Something that a frame, a person or the bus does.
enum class Needs
{
    Nothing,
    Dtm,
    Control,
    QuietDtm,  // the step waits, so it cannot come from inside an event
};

struct Step
{
    const char* name;
    unsigned weight;
    Needs needs;
    std::string (*take)(CPlace& place, CDice& dice);  // gives what it was exactly
};

const Step& PickStep(CPlace& place, CDice& dice, bool isInEvent);
std::string AnswerDialog(const std::string& question, CDice& dice);
