#pragma once
#include "minigames/games/component_games/voskitteron/GridMgr.h"
#include "minigames/games/component_games/voskitteron/UIMgr.h"

// A worm's shadow that shows the solution of a level again and again.
namespace DezoroRevo::VoSkitteron {

struct WormPartCopyData {
    Vector3 position, faceLocalPostion;  // of the part; of its picture in it
    Quaternion rotation;
    Ref<engine::Sprite> Sprite;
};
struct CopyDataList {
    List<WormPartCopyData> list;  // one picture of the film, head first
};

// What a level shows its player: the film, and the buttons to press.
class WormCopyDataSo : public DataAsset {
public:
    List<CopyDataList> copyDataListList;
    List<EUIKeyAndTutKey> keyList;
};

class WormCopyPart : public TrelmMono {
public:
    Ref<Transform> rotator;
    Ref<SpriteRenderer> render;

    void Sync(const WormPartCopyData& data, bool anim);
    void RenderMoveTo(Vector2 pos, float delay, float duration) { glide_.To(*this, rotator, pos, DefaultEase, delay, duration); }
    void KillCo() { glide_.Stop(); }

private:
    Glide glide_;
};

class WormCopy : public TrelmMono {
public:
    Ref<Sprite> head;
    Ref<WormCopyPart> prefab;
    List<Ref<WormCopyPart>> partList;
    List<WormPartCopyData> curData;
    List<CopyDataList> dataListList;
    int curIndex = -1;
    float interval = 0.35f;

    void StartAnim();
    void StopAnim();
    void SyncNextData();

private:
    Routine Show();
    void Clear();
    RoutineHandle co;
};

}
