#include "engine/core/content.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include <fast_float/fast_float.h>

namespace engine {

std::string FindPath(const std::string& from, const std::string& asked, const std::function<bool(const std::string&)>& exists) {
    const std::string name = Lower(asked);
    if (name.find('.') == name.npos || name.find(':') != name.npos || name[0] == '/') return exists(name) ? name : "";
    if (name[0] != '.' && exists(name)) return name;
    for (std::filesystem::path folder = from; folder.has_relative_path();) {
        folder = folder.parent_path();
        if (auto path = (folder / name).lexically_normal().generic_string(); exists(path)) return path;
    }
    return "";
}

std::string UsedFile(const std::string& use) { return std::filesystem::path(use).has_extension() ? use : use + ".prefab"; }

int EditDistance(std::string_view first, std::string_view second) {
    const std::string a = Lower(first), b = Lower(second);
    const ptrdiff_t row = b.size() + 1;
    std::vector<int> distances((a.size() + 1) * row);
    for (size_t i = 0; i <= a.size(); ++i)
        for (size_t j = 0; j <= b.size(); ++j) {
            int* d = &distances[i * row + j];
            *d = i && j ? std::min({d[-row] + 1, d[-1] + 1, d[-row - 1] + (a[i - 1] != b[j - 1])}) : int(i + j);
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1]) *d = std::min(*d, d[-2 * row - 2] + 1);
        }
    return distances.back();
}

std::string Known(std::string_view wrong, std::vector<std::string> names, size_t most) {
    constexpr size_t similar = 6;
    std::erase(names, "");
    const bool many = names.size() > most;
    if (many) {
        std::multimap<std::pair<int, int>, std::string> byDistance;
        auto last = [](std::string_view name) { return name.substr(name.rfind('.') + 1); };
        for (auto& name : names) {  // the namespace may be what was forgotten, or mistaken
            const int whole = EditDistance(wrong, name);
            byDistance.emplace(std::pair(std::min(whole, EditDistance(last(wrong), last(name))), whole), name);
        }
        names.clear();
        for (auto i = byDistance.begin(); names.size() < similar; ++i) names.push_back(i->second);
    }
    std::string text;
    for (auto& name : names) text += (!text.empty() ? ", " : many ? "; similar: " : "; known: ") + name;
    return text;
}

namespace {

// One text with parameters in it.
struct Substitution {
    const Json& json;
    const Parameters& parameters;
    const std::string& place;
    const char* at = json.text().c_str();

    [[noreturn]] void Fail(std::string_view what) { JsonReading{.file = place}.Fail(json, what); }
    bool AtParameter() const { return at[0] == '$' && (std::isalpha(uint8_t(at[1])) || at[1] == '{'); }
    bool Take(char sign) {
        while (*at == ' ') ++at;
        return *at == sign && ++at;
    }

    const Json& Parameter() {
        const bool braced = *++at == '{';
        std::string name;
        for (at += braced; std::isalnum(uint8_t(*at)) || *at == '_';) name += *at++;
        if (braced && !Take('}')) Fail("a \"}\" is missing");
        if (auto found = parameters.find(name); found != parameters.end()) return found->second;
        std::vector<std::string> known;
        for (auto& [other, value] : parameters) known.push_back(other);
        Fail(Format("no parameter is called {}{}", name, Known(name, known)));
    }

    double Factor() {
        if (Take('-')) return -Factor();
        if (Take('(')) {
            const double inner = Sum();
            if (!Take(')')) Fail("a \")\" is missing");
            return inner;
        }
        if (AtParameter()) {
            const Json& value = Parameter();
            if (!value.isNumber()) Fail(Format("{} is no number", value.Write()));
            return value.number();
        }
        double number;
        const char* const end = fast_float::from_chars(at, at + std::strlen(at), number).ptr;
        if (std::exchange(at, end) == end) Fail(Format("\"{}\" can't be computed", json.text()));
        return number;
    }
    double Product() {
        for (double value = Factor();;) {
            if (Take('*')) value *= Factor();
            else if (Take('/')) value /= Factor();
            else if (Take('%')) value = std::fmod(value, Factor());
            else return value;
        }
    }
    double Sum() {
        for (double value = Product();;) {
            if (Take('+')) value += Product();
            else if (Take('-')) value -= Product();
            else return value;
        }
    }

    Json Result() {
        constexpr double largest = 1e15;
        if (*at == '=') {
            ++at;
            const double value = Sum();
            if (*at || !(std::abs(value) < largest)) Fail(Format("\"{}\" can't be computed", json.text()));
            return value == std::floor(value) ? Json(int64_t(value)) : Json(value);
        }
        std::string text;
        while (*at) {
            if (AtParameter()) {
                const bool alone = at == json.text().c_str() && at[1] != '{';
                const Json& value = Parameter();
                if (alone && !*at) return value;
                text += value.isText() ? value.text() : value.Write();
                continue;
            }
            if (at[0] == '$' && at[1] == '$') ++at;
            text += *at++;
        }
        return text;
    }
};

// A value that comes from elsewhere is found by the line where it is used.
Json OnLine(const Json& json, int line) {
    Json moved = json.isList() ? Json::list() : json.isObject() ? Json::object() : json;
    for (auto& item : json.items()) moved.Add(OnLine(item, line));
    for (auto& [name, value] : json.members()) moved.Append(name, OnLine(value, line));
    moved.line = line;
    return moved;
}

}

Json Substitute(const Json& json, const Parameters& parameters, const std::string& place) {
    if (json.text().find('$') != std::string::npos) return OnLine(Substitution{json, parameters, place}.Result(), json.line);
    Json made = json.isList() ? Json::list() : json.isObject() ? Json::object() : json;
    for (auto& item : json.items()) made.Add(Substitute(item, parameters, place));
    for (auto& [name, value] : json.members())
        if (Json member = Substitute(value, parameters, place); !member.isNull() || value.isNull()) made.Append(name, std::move(member));
    made.line = json.line;
    return made;
}

}
