/*
 * Holds the data sets in a map by system tag and, when there is a path, mirrors that map in a
 * file. The constructor reads a file that exists already, Get answers from memory, and Put changes
 * the map first and then writes the whole of it anew.
 */
#include "bench/frame/Project.h"

#include <fstream>
#include <iomanip>
#include <stdexcept>

#include "platform/com/Com.h"

// The file: a heading, then for each data set a line with its tag in quotes and its size, and its octets.

namespace Bench
{
namespace
{
constexpr const char* Heading = "Bench project 1";
}

CProject::CProject(std::filesystem::path path) : m_path(std::move(path))
{
    if (std::filesystem::exists(m_path)) Read();
}

const std::string& CProject::Get(const std::string& systemTag) const
{
    if (!Has(systemTag)) throw std::runtime_error("The project has no data set for " + systemTag);
    return m_dataSets.at(systemTag);
}

void CProject::Put(const std::string& systemTag, const std::string& dataSet)
{
    m_dataSets[systemTag] = dataSet;
    if (!m_path.empty()) Write();
}

void CProject::Read()
{
    const std::runtime_error damaged(m_path.string() + " is no project, or a damaged one");
    std::ifstream file(m_path, std::ios::binary);
    std::string heading;
    if (!std::getline(file, heading) || heading != Heading) throw damaged;

    const auto fileSize = std::filesystem::file_size(m_path);
    for (std::string tag; file.peek() != EOF;)
    {
        size_t size = 0;
        // The size is held against the file's own before resize, so a damaged number cannot ask
        // for huge memory. get() takes exactly the line end, because the octets after it may
        // themselves begin with blanks or line ends.
        if (!(file >> std::quoted(tag) >> size) || size > fileSize || file.get() != '\n') throw damaged;
        std::string& dataSet = m_dataSets[tag];
        dataSet.resize(size);
        if (!file.read(dataSet.data(), size)) throw damaged;
    }
}

// The old file stays until the new one is whole.
void CProject::Write() const
{
    const std::filesystem::path fresh = std::filesystem::path(m_path) += ".new";
    std::ofstream file(fresh, std::ios::binary);
    file << Heading << '\n';
    for (const auto& [tag, dataSet] : m_dataSets)
        file << std::quoted(tag) << ' ' << dataSet.size() << '\n' << dataSet;
    file.close();
    // Buffered output can still fail in close, so the stream is tested only afterwards.
    if (!file || !MoveFileExW(fresh.c_str(), m_path.c_str(), MOVEFILE_REPLACE_EXISTING))
        throw std::runtime_error("Cannot write " + m_path.string());
}
}  // namespace Bench
