#pragma once
#include "engine/core/list.h"
#include <filesystem>

namespace Castrevo {
using namespace engine;

// Reads and writes comma-separated files, for tools; the game's tables don't need it. What goes wrong throws Error.
class CSVManager {
public:
    using Row = List<std::string>;
    static inline char _csvSeparator = ',';
    static inline bool _trimColumns = false;

    static List<Row> Read(const std::filesystem::path& filePath, const std::string& encoding);
    static void Write(const std::filesystem::path& filePath, const std::string& encoding, const List<Row>& rows);
    static void Debug(const List<Row>& rows);

    static Row ParseLine(std::string_view line);
    static std::string GetCSVFormat(const std::string& field);
    static std::string GetCSVFormatLine(const Row& fields);
};

}
