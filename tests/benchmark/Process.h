#pragma once

#include <string>
#include <vector>

// What this process holds, with all its libraries: memory, threads, handles, windows and drawing objects.
class CHoldings
{
public:
    CHoldings();  // as they are now

    // What has been added since then, for each of so many objects. The first goal is that of the heap.
    void PrintGrowthSince(const CHoldings& before, double objects, const std::string& heapGoal = "",
                          const std::string& otherGoal = "") const;

private:
    std::vector<double> m_values;
};
