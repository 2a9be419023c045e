/*
 * Turns the text of a map into the bytes that the grid is loaded from, and reads such bytes back.
 * LevelMap::OnLoad writes version, width and height, then the cells from the bottom row upwards.
 * WriteCell puts an element's kind and guide step before its own data, and the loading side must
 * read in just this order.
 */
#include "minigames/games/block_and_path/pirrosk/MapFile.h"
#include "minigames/games/block_and_path/pirrosk/Grid.h"
#include <iterator>
#include <sstream>

DESCRIBE(Pirrosk::EProps) { VALUES(Board, Gear, Rotate, Number) }
DESCRIBE(Pirrosk::Direction) { VALUES(Up, Down, Left, Right) }
DESCRIBE(Pirrosk::LevelMap, engine::DataAsset) { FIELDS(rows) }
DESCRIBE(Pirrosk::LevelConfigs, engine::DataAsset) {
    FIELDS(maps)
    METHODS(GetMap)
}

namespace Pirrosk {

template<class T> T PersistentDataReader::Read() {
    if (bytes_.size() < sizeof(T)) throw Error("a level's map ends too early");
    T v;
    // Copied rather than cast, because the bytes needn't be aligned for T.
    std::memcpy(static_cast<void*>(&v), bytes_.data(), sizeof v);
    bytes_.remove_prefix(sizeof v);
    return v;
}
// The template's body is visible in this file alone, so the types that the header's readers use
// are instantiated here.
template float PersistentDataReader::Read();
template Vector2 PersistentDataReader::Read();
template Vector3 PersistentDataReader::Read();
template Vector4 PersistentDataReader::Read();
template Quaternion PersistentDataReader::Read();

Direction PersistentDataReader::ReadDirection() {
    int v = ReadInt();
    // Without this check Step would take an unknown value for Right.
    if (v < int(Direction::Up) || v > int(Direction::Right)) throw Error(Format("a level's map has a board that points to {}", v));
    return Direction(v);
}

static Direction DirectionOf(char arrow) {
    constexpr std::string_view arrows = "^v<>";
    auto i = arrows.find(arrow);
    if (i == arrows.npos) throw Error(Format("'{}' is no arrow", arrow));
    // The order of the arrows is that of the enum: '<' is at 2, which is Left.
    return Direction(i);
}

static void WriteCell(PersistentDataWriter& to, std::string word) {
    int guide = -1;
    // "3^:0" leaves guide at 0 and the word "3^"; without a colon guide stays -1.
    if (auto colon = word.find(':'); colon != word.npos) {
        guide = std::stoi(word.substr(colon + 1));
        word.resize(colon);
    }
    auto element = [&](EProps kind) {
        to.Write(int(kind));
        to.Write(guide);
    };
    if (word == ".") to.Write(-1);
    else if (word == "*") element(EProps::Gear);
    else if (word[0] == '+') {
        element(EProps::Rotate);
        // "+1010" writes 1, 0, 1, 0. RotateElement::Load reads one number per arm, so the digits
        // must match the arms.
        for (char arm : word.substr(1)) to.Write(int(arm == '1'));
    } else if (std::isdigit(word[0])) {
        element(EProps::Number);
        // stoi stops at the arrow: "12<" gives 12, and its last character Left.
        to.Write(std::stoi(word));
        to.Write(DirectionOf(word.back()));
    } else {
        element(EProps::Board);
        to.Write(DirectionOf(word.back()));
    }
}

void LevelMap::OnLoad() {
    PersistentDataWriter to;
    int width = 0;
    // The text has the top row first, but row 0 of the grid is the bottom one.
    for (int y = rows.count(); y-- > 0;) {
        std::istringstream row(rows[y]);
        List<std::string> words{std::istream_iterator<std::string>(row), {}};
        if (!width) {
            width = words.count();
            for (int v : {MapUtils::Version, width, rows.count()}) to.Write(v);
        }
        if (words.count() != width) throw Error(Format("row {} of a level's map has {} cells instead of {}", y + 1, words.count(), width));
        for (auto& word : words) WriteCell(to, word);
    }
    bytes = std::move(to.bytes);
}

}
