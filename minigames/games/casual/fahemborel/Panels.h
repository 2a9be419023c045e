#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/physics/physics.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

// The screens around a level that stands alone, without a host. Our levels bind none of their buttons.
namespace FaHemborel {
using namespace engine;

void LoadNextScene();                // by the number of the one that plays
void CountToThree(const char* key);  // a stored counter that goes 0, 1, 2, 0

class GameUI : public Component {
public:
    static inline Ref<GameUI> instance;
    Ref<SceneObject> menu, ingame, levelfail, levelcomplete, coinspos;
    Ref<Text> coinscount;

    void Awake() override { instance = Ref(this); }
    void Start() override;
    void TapToPlay();
    void Restart();
    void Retry() { Restart(); }
    void Next();  // scenes "1" to "40", in a ring
    void LevelCompleted();
    void LevelFailed();
    void ParticleEffect() {}
    void PrivacyPolicy() {}
};

class uimanager : public Component {
public:
    static inline Ref<uimanager> instance;
    List<Color> col;
    Ref<SceneObject> menu, ingame, levelcomplete, NEXT, finishparticle;

    void Awake() override { instance = Ref(this); }
    void Start() override;
    void TapToPlay();
    void Restart();
    void Next();
    void LevelCompleted();
    void LevelFailed();
    void NEXTLEVEL() { LoadNextScene(); }
    void finishparticleeffect();
    void levelfail_ads() { CountToThree("Levelfailads"); }
    void PrivacyPolicy() {}
};

class Menu : public Component {
public:
    static inline Ref<Menu> instance;
    Ref<Image> title, tapToStart;

    void loadnextlevel() { LoadNextScene(); }
    void PrivacyPolicy() {}
};

// Shows a picture and a face, drawn by lot.
class LevelComplete : public Component {
public:
    static inline Ref<LevelComplete> instance;
    Ref<Image> mytag, smileytag;
    List<Ref<Sprite>> tags, smileytags;

    void Awake() override { instance = Ref(this); }
    void Start() override;
    void NEXTLEVEL() { LoadNextScene(); }
};

class LevelFail : public Component {
public:
    static inline Ref<LevelFail> instance;
    Ref<Image> mytag, mysmileytag;
    List<Ref<Sprite>> tags, smileytags;

    void Awake() override { instance = Ref(this); }
    void Start() override;
};

// A hand that shows the first path, until car 1 is touched.
class GuidanceHand : public Component {
public:
    RaycastHit hit;
    Ref<Transform> startPosi, endPosi;  // in the world
    Ref<RectTransform> canvas, hand;

    void Start() override;
    void LateUpdate() override;

private:
    Vector2 OnCanvas(Vector3 place) const;
};

// The sounds. It outlives a level, so that the last one is heard to its end, but not the game.
class AudioManager : public Component {
public:
    static inline Ref<AudioManager> instance;
    Ref<AudioSource> audioSource;
    Ref<AudioClip> rotationSound, levelComplete, levelFail, Coinn;

    static Ref<AudioManager> Instance() { return instance; }
    void Awake() override;
    void PlayRotationSound();
    void PlayLevelComplete() { audioSource->PlayOnce(levelComplete); }
    void PlayLevelFail() { audioSource->PlayOnce(levelFail); }
    void CoinSOUND() { audioSource->PlayOnce(Coinn); }
};

}
