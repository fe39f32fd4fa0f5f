#pragma once

#include <random>

// The walk's one source of chance. Each step begins it anew, so that it draws the same whatever the steps
// before it have drawn.
class CDice
{
public:
    void Begin(unsigned seed, unsigned step)
    {
        std::seed_seq start{seed, step};
        m_engine.seed(start);
    }

    unsigned Below(size_t count) { return count ? static_cast<unsigned>(m_engine() % count) : 0; }
    bool Hits(unsigned percent) { return Below(100) < percent; }

    template <class List>
    const auto& Pick(const List& list)  // not an empty one
    {
        return std::data(list)[Below(std::size(list))];
    }

private:
    std::mt19937 m_engine;
};
