#include "engine/data/text.h"
#include "engine/draw/assets/material.h"

namespace engine {

// "uniform vec4 _Color = vec4(1, 0.5, 0, 1);" declares a property. Its default goes from the line, as the language knows none.
static void ReadProperty(std::string& line, Shader& shader) {
    char type[16] = "", name[64] = "";
    if (std::sscanf(line.c_str(), " uniform %15s %63[A-Za-z0-9_]", type, name) != 2) return;
    shader.properties.push_back(name);
    const size_t end = line.find(';'), from = line.find('=');
    if (end == line.npos || from > end) return;
    std::string value = line.substr(from + 1, end - from - 1);
    line.erase(from, end - from);
    if (const size_t open = value.find('('); open != value.npos) value = value.substr(open + 1, value.rfind(')') - open - 1);
    List<float> numbers;
    for (auto& part : Split(value, ",")) {
        const auto number = ToNumber(part);
        if (!number) throw Error("no number: " + part);
        numbers.push_back(float(*number));
    }
    const float rest = numbers.count() == 1 ? numbers[0] : 0;
    numbers.resize(4, rest);
    const std::string_view kind = type;
    if (kind == "float") shader.defaults.SetFloat(name, numbers[0]);
    else if (kind == "int") shader.defaults.SetInt(name, int(numbers[0]));
    else if (kind.starts_with("vec")) shader.defaults.SetVector(name, {numbers[0], numbers[1], numbers[2], numbers[3]});
    else throw Error(Format("a {} has no default", kind));
}

// What stands before the first "#pass" belongs to each. A pass has all lines of the file, the others' empty, so that a fault in its
// program is told with the line where it stands. A file with no more than a name means one that the drawing knows.
static Ref<Object> ReadShader(const std::string& text, const std::string& place) {
    auto shader = New<Shader>();
    shader->place = place;
    auto lines = Split(WithoutByteOrderMark(text), "\n");
    std::vector<size_t> owners;  // of the lines: a pass, or 0
    for (auto& line : lines) try {
            char word[16] = "", what[64] = "";
            const int words = std::sscanf(line.c_str(), " #%15s %63s", word, what);
            if (words > 0 && word == std::string_view("name")) {
                shader->name(what);
                line.clear();
            } else if (words > 0 && word == std::string_view("pass")) {
                const std::string_view how = what;
                if (how != "" && how != "blend" && how != "add") throw Error(Format("a pass can blend or add, not {}", how));
                shader->passes.push_back({"", how != "", how == "add"});
                line.clear();
            } else ReadProperty(line, *shader);
            owners.push_back(shader->passes.size());
        } catch (const Error& e) {
            throw Error(Format("{}:{}: {}", place, owners.size() + 1, e.what()));
        }
    if (text.find("main") == text.npos) return Shader::Declare(shader->name());
    if (shader->passes.empty()) shader->passes.emplace_back();
    for (size_t i = 0; i < lines.size(); ++i)
        for (size_t p = 0; p < shader->passes.size(); ++p)
            shader->passes[p].program += (!owners[i] || owners[i] == p + 1 ? lines[i] : "") + "\n";
    shader->Register();
    return shader;
}
static const Importer shaderFiles({".shader"}, classOf<Shader>, ReadShader);

}
