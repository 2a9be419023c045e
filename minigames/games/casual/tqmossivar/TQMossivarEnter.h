#pragma once
#include "minigames/games/casual/tqmossivar/GameManager.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/SoundByType.h"

namespace TQMossivar {

// What the entries of both games do.
class Entry : public kits::LoggingEntry {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish();
    void Close() override;
    void SetStatePlay() { Plays(); }
    bool winOutlivesFail() const override { return true; }

protected:
    explicit Entry(const Edition& edition) : edition_(edition) {
        levelId = -1;
        suspendTells = tellsEach = true;
    }
    void EndPlay() override;
    virtual void SetLook(const Levels&) {}

private:
    void LoadTexts();

    const Edition& edition_;
};

class TQMossivarEnter : public Entry, public tq::Singleton<TQMossivarEnter> {
public:
    static inline float fbgmVolume = 1, feffectVolume = 1;
    static const Edition edition;
    List<Color> fogColorList, lightColorList;  // for each look

    TQMossivarEnter();

private:
    void SetLook(const Levels& level) override;
};

// The root of both games' levels. It reports one result.
class TQMossivarLevelEnter : public kits::WithIns<TQMossivarLevelEnter> {
public:
    int levelId = 0;
    kits::ActionTable btnNames;
    Ref<SceneObject> parentObj;  // the level stands below it
    bool gameFlag = true;        // undecided

    void Init(int levelId, const kits::ActionTable& btnNames, Ref<Template> levelPrefab);
    void LoadLevel(Ref<Template> levelPrefab);
    void GameSuccess();
    void GameFail();
};

enum class SoundType { timeUP, sizeUP, powerUP, Win, Lose, colbullet, colgernade, colbomb, colcommon, Attack };

// Music, and two sources for effects, so that a growth cuts off no other.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {
public:
    Ref<AudioSource> audioSource_1, audioSource_2;

    void Awake() override;
    void PlaySoundByLevelUp(SoundType type, bool loop = false, Ref<Transform> trans = {});
    void StopSound(Ref<Transform> trans = {}, int index = 0);

protected:
    float Volume(float) const override { return TheEdition().feffectVolume; }
    Ref<AudioSource> DefaultSource() const override { return audioSource_1; }
};

}

namespace Gorbelin {
using namespace engine;

struct GorbelinGameData {
    int64_t gold = 0, score = 0;
};

class GorbelinEnter : public TQMossivar::Entry, public tq::Singleton<GorbelinEnter> {
public:
    static inline float fbgmVolume = 0, feffectVolume = 1;
    static const TQMossivar::Edition edition;
    SharedRef<GorbelinGameData> originData;  // the game stores nothing yet

    GorbelinEnter() : Entry(edition) {}
};

// Marks an object of a template.
class Gold : public Component {};

}
