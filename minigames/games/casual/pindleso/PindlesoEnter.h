#pragma once
#include "engine/draw/sprite.h"
#include "minigames/kits/small/Entries.h"

namespace PindlesoEnter {
using namespace engine;

class LevelEnter;

// A level's row. The table of all rows is filled once, and kept until the engine stops.
struct MapSheet {
    uint32_t Id = 0;
    std::string Maps;  // 64 cell values with commas between, row by row from the top

    using Dictionary = std::map<uint32_t, SharedRef<MapSheet>>;
    static Dictionary& GetDictionary();
    static SharedRef<MapSheet> Get(uint32_t id);  // none for an unknown one
};

// The asset that holds the levels.
class SerializableSet : public DataAsset {
public:
    List<MapSheet> Maps;
};

// Fills the table of levels.
struct Deserializer {
    static bool Deserialize(const SerializableSet& set);  // false, with an error, when an id stands twice
};

// The entry of the game in which a board is painted in one stroke.
class PindlesoEnter : public kits::LoggingEntry, public tq::Singleton<PindlesoEnter> {
public:
    bool manyFingers() const override { return true; }  // both thumbs swipe
    Ref<SpriteAtlas> atlas;
    Ref<LevelEnter> levelEnter;
    Ref<SerializableSet> configSet;
    int iCurLevelID = 0;

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Win() { Report(true, "Win"); }
    Ref<Sprite> GetSprite(const std::string& name) const { return atlas ? atlas->GetSprite(name) : nullptr; }

protected:
    void TearDown() override;
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 51}; }

private:
    void Build(Ref<Template> level);
    void InitBoard();
};

}
