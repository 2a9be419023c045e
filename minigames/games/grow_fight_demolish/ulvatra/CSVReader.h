#pragma once
#include "engine/core/list.h"
#include <string>

namespace Ulvatra {

// Comma-separated text as rows of cells. It knows no header, and trims only the start of each row after the first.
struct CSVReader {
    static engine::List<engine::List<std::string>> ParseCSV(std::string_view text);
};

}
