#include "minigames/kits/brain_teaser/original/tools/Utilities.h"
#include "engine/data/codec.h"
#include "generated/brain-teaser.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::RangeFloat) { FIELDS(min, max) }

namespace tqHalcyra::Plugins::Vorsane::VuCore {

// ---- grids and shapes --------------------------------------------------------------------------------------------------------------

static ParseUtil::Grid Filled(int rows, int columns, const std::function<int(int row, int column)>& at) {
    ParseUtil::Grid grid;
    for (int i = 0; i < rows; ++i) {
        grid.Add({});
        for (int j = 0; j < columns; ++j) grid.Last().Add(at(i, j));
    }
    return grid;
}
static int Columns(const ParseUtil::Grid& grid) { return grid.empty() ? 0 : grid[0].count(); }

ParseUtil::Grid ParseUtil::RotateArray(const Grid& grid, bool clockwise) {
    const int rows = grid.count(), columns = Columns(grid);
    return Filled(columns, rows, [&](int i, int j) { return clockwise ? grid[rows - 1 - j][i] : grid[j][columns - 1 - i]; });
}
ParseUtil::Grid ParseUtil::FlipArray(const Grid& grid, bool horizontal) {
    const int rows = grid.count(), columns = Columns(grid);
    return Filled(rows, columns, [&](int i, int j) { return horizontal ? grid[i][columns - 1 - j] : grid[rows - 1 - i][j]; });
}

static float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

bool ParseUtil::CheckPointIsInLine(Vector2 point, Vector2 from, Vector2 to, float range) {
    const Vector2 line = to - from;
    const float along = Vector2::Dot(point - from, line), length = line.lengthSquared();
    return along > 0 && along < length && (point - from - line * (along / length)).lengthSquared() <= range * range;
}

std::optional<Vector2> ParseUtil::IntersectionPoint(Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
    const float abc = Cross(a - c, b - c), abd = Cross(a - d, b - d);
    if (abc * abd >= 0) return {};
    const float cda = Cross(c - a, d - a), cdb = cda + abc - abd;
    if (cda * cdb >= 0) return {};
    return a + (b - a) * (cda / (abd - abc));
}

bool ParseUtil::IsInPolygon(Vector2 p, const List<Vector2>& corners) {
    bool inside = false;
    for (int i = 0, j = corners.count() - 1; i < corners.count(); j = i++) {
        const Vector2 to = corners[i], from = corners[j];
        if ((to.y > p.y) == (from.y > p.y)) continue;
        const float side = Cross(to - from, p - from);  // above 0: the edge lies to the right, if it rises
        inside ^= to.y > from.y ? side > 0 : side < 0;
    }
    return inside;
}

Vector3 ParseUtil::GetScaleByMatrix(const Matrix4& m) {
    auto length = [&](int c) { return std::hypot(std::hypot(m(0, c), m(1, c)), std::hypot(m(2, c), m(3, c))); };
    return {length(0), length(1), length(2)};
}

// ---- texts -------------------------------------------------------------------------------------------------------------------------

std::string ParseUtil::AESEncrypt(const std::string& bytes) {
    return bytes.empty() ? "" : Base64(AesEncrypt(bytes, BRAIN_TEASER_CIPHER_KEY, BRAIN_TEASER_CIPHER_VECTOR));
}
std::string ParseUtil::AESDecipher(const std::string& text) {
    return text.empty() ? "" : AesDecrypt(FromBase64(text), BRAIN_TEASER_CIPHER_KEY, BRAIN_TEASER_CIPHER_VECTOR);
}

std::string ParseUtil::AddSep(const std::string& text, const std::string& separator) {
    std::string out;
    for (char c : text) {
        const bool begins = (c & 0xC0) != 0x80;  // else a letter's further byte
        if (begins && !out.empty()) out += separator;
        out += c;
    }
    return out;
}
int ParseUtil::GetUnicodeCount(const std::string& text) { return int(ToUtf16(text).size()); }

std::string ParseUtil::FormatHMSTime(const std::string& format, int s) { return Fill(format, s / 3600, s % 3600 / 60, s % 60); }
std::string ParseUtil::FormatHMTime(const std::string& format, int s) { return Fill(format, s / 3600, s % 3600 / 60); }
std::string ParseUtil::FormatMSTime(const std::string& format, int s) { return Fill(format, s / 60, s % 60); }

std::string KMBTUtil::FloatToKMBT(float number) {
    const char* suffix = "\0KMBT";
    for (; number / 10000 > 1 && *suffix != 'T'; ++suffix) number /= 1000;
    char plainText[32];
    std::snprintf(plainText, sizeof plainText, "%.7g", number);
    const std::string plain = plainText;
    if (!*suffix) return plain;
    const size_t point = plain.find('.');
    if (point == plain.npos) return plain + (plain.size() == 2 ? ".00" : "") + *suffix;
    if (point == 2) return Fill("{0:F2}", number) + *suffix;
    if (point == 3) return Fill("{0:F1}", number) + *suffix;
    return (point == 4 ? plain.substr(0, 4) : plain) + *suffix;
}

std::string StringExtension::GetEnglishName(const std::string& text) {
    std::string out;
    for (char c : text)
        if ((c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z')) out += c;
    return out;
}
std::string StringExtension::GetNameNoBrackets(const std::string& text) {
    std::string out = text;
    for (size_t open = out.find('('); open != out.npos; open = out.find('(', open)) {
        const size_t next = out.find('(', open + 1), close = out.rfind(')', next == out.npos ? next : next - 1);
        if (close == out.npos || close < open) ++open;
        else out.erase(open, close + 1 - open);
    }
    return std::string(Trim(out));
}
std::string StringExtension::GetLastPartNameOfPath(const std::string& path) {
    const size_t end = path.find_last_not_of("/\\");
    if (end == path.npos) return "";
    const size_t before = path.find_last_of("/\\", end);
    return path.substr(before + 1, end - before);
}
int64_t StringExtension::ToInt64(const std::string& text) { return ToInteger(text).value_or(0); }
int StringExtension::ToInt32(const std::string& text) {
    const int64_t number = ToInt64(text);
    return number == int(number) ? int(number) : 0;
}
float StringExtension::ToFloat(const std::string& text) { return float(ToNumber(text).value_or(0)); }

// ---- meshes ------------------------------------------------------------------------------------------------------------------------

float MeshUtil::CalculateVolume(Vector3 a, Vector3 b, Vector3 c, Vector3 scale) {
    return Vector3::Dot(a * scale, Vector3::Cross(b * scale, c * scale)) / 6;
}
float MeshUtil::CalculateArea(Vector3 a, Vector3 b, Vector3 c, Vector3 scale) {
    return Vector3::Cross((b - a) * scale, (c - a) * scale).length() / 2;
}
static void EachTriangle(const Ref<Mesh>& mesh, const std::function<void(Vector3, Vector3, Vector3)>& f) {
    const auto& points = mesh->vertices();
    const auto corners = mesh->triangles();
    for (int i = 0; i + 2 < corners.count(); i += 3) f(points[corners[i]], points[corners[i + 1]], points[corners[i + 2]]);
}
float MeshUtil::CalculateSumVolume(const Ref<Mesh>& mesh, Vector3 scale, Vector3& centerOfMass) {
    float sum = 0;
    Vector3 weighted;
    EachTriangle(mesh, [&](Vector3 a, Vector3 b, Vector3 c) {
        const float volume = CalculateVolume(a, b, c, scale);
        sum += volume;
        weighted += GetTetrahedronCenter(a, b, c) * volume;
    });
    centerOfMass = sum == 0 ? Vector3() : weighted / sum;
    return sum;
}
float MeshUtil::CalculateSumArea(const Ref<Mesh>& mesh, Vector3 scale) {
    float sum = 0;
    EachTriangle(mesh, [&](Vector3 a, Vector3 b, Vector3 c) { sum += CalculateArea(a, b, c, scale); });
    return sum;
}

}
