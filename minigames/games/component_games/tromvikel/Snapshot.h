#pragma once
#include "minigames/games/component_games/tromvikel/TromvikelEnter.h"

// A level that can put its pieces away as records, and place them again. Play doesn't do so; it is open to tools and to events.
namespace DezoroRevo::Tromvikel::Level {

class TrelmLevel;

struct TrelmLevelObjectData {
    ReferObject refer;
    std::string groupType;
    bool isActive = false;
    Vector3 pos;
    Quaternion rota;
    Vector3 scale;
    std::string objTag;
};

// A piece that can be placed: a ball, a trap, a part of the road.
class TrelmLevelObject : public TrelmMono {
public:
    ReferObject refer;  // the template that it was made from
    std::string objTag;

    std::shared_ptr<TrelmLevelObjectData> ToData();
    void FromData(Ref<TrelmLevel> trelmLevel, SharedRef<TrelmLevelObjectData> dt);
};

// Holds the pieces of one kind.
class TrelmLevelGroup : public TrelmMono {
public:
    std::string groupType;
};

class TrelmLevel : public Component {
public:
    bool isDataing = false;  // its pieces are put away
    bool isCopied = false;
    List<SharedRef<TrelmLevelObjectData>> LevelObjects;
    List<Ref<TrelmLevelGroup>> groups;
    std::string levelGuid;
    Event<> onToData, onFromData;
    UDictionary<std::string, List<Ref<TrelmLevelObject>>> allLevelObject;  // by the names of their templates

    void ScanLevelObjectsRuntime();
    void ToData();
    void FromData();

private:
    List<Ref<TrelmLevelObject>> Pieces() const;
};

}
