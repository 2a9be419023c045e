#pragma once
#include "minigames/games/block_and_path/pirrosk/Kit.h"

// The bytes of a level's map, and the text that they are written in.
namespace Pirrosk {

enum class EProps { Board, Gear, Rotate, Number };  // also the ids in a map, and the places in the factory's list
enum class Direction { Up, Down, Left, Right };

// All numbers are little-endian and have four bytes. Reading past the end is an Error.
class PersistentDataReader {
public:
    explicit PersistentDataReader(std::string_view bytes) : bytes_(bytes) {}
    int ReadInt() { return Read<int>(); }
    float ReadFloat() { return Read<float>(); }
    Vector2 ReadVector2() { return Read<Vector2>(); }
    Vector3 ReadVector3() { return Read<Vector3>(); }
    Vector4 ReadVector4() { return Read<Vector4>(); }
    Quaternion ReadQuaternion() { return Read<Quaternion>(); }
    Direction ReadDirection();
    size_t left() const { return bytes_.size(); }

private:
    template<class T> T Read();
    std::string_view bytes_;  // not yet read
};

class PersistentDataWriter {
public:
    std::string bytes;

    void Write(const auto& v) { bytes.append(reinterpret_cast<const char*>(&v), sizeof v); }
    void Write(Direction v) { Write(int(v)); }
};

class IPersistent {
public:
    virtual ~IPersistent() = default;
    virtual void Save(PersistentDataWriter& writer) = 0;
    virtual void Load(PersistentDataReader& reader, int version) = 0;
};

// A map as its designer writes it: the top row first, a word for each cell.
//     .      empty              ^ v < >   a board          *        a gear
//     3^     a tile that counts down from 3 and then turns into such a board
//     +1010  a turntable with arms upwards and downwards (up, right, down, left)
// ":0" behind a word is the element's step in the guide.
class LevelMap : public DataAsset {
public:
    List<std::string> rows;
    std::string bytes;  // what the game reads

    void OnLoad() override;
};

// The levels' maps, in order.
class LevelConfigs : public DataAsset {
public:
    List<Ref<LevelMap>> maps;

    Ref<LevelMap> GetMap(int index) const { return index >= 0 && index < maps.count() ? maps[index] : nullptr; }
};

}
