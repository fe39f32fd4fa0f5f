#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace Bench
{
// The stored data sets of a plant, by system tag. With a path it is the content of that file, which is read
// at the start and written at each change. Failures are std::runtime_error.
class CProject
{
public:
    CProject() = default;
    explicit CProject(std::filesystem::path path);

    bool Has(const std::string& systemTag) const { return m_dataSets.contains(systemTag); }
    const std::string& Get(const std::string& systemTag) const;  // the octets that the DTM has saved
    void Put(const std::string& systemTag, const std::string& dataSet);

private:
    void Read();
    void Write() const;

    std::filesystem::path m_path;
    std::map<std::string, std::string> m_dataSets;
};
}  // namespace Bench
