#pragma once
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/sentorra/SentorraEnter.h"

// Colours, sounds and small helpers of the looks.
namespace SentorraMiniGame {

enum class MaterialsColorEnum { Yellow, Green, Red, Blue, Purple };
using ColorList = List<MaterialsColorEnum>;

struct ArrayHelper {
    static void OutOfOrder(ColorList& list);  // shuffles it
    // Shuffles what lies before arrayMaxIndex; nothing with an arrayMinIndex above 0.
    static void OutOfOrderAtIndex(ColorList& list, int arrayMinIndex, int arrayMaxIndex);
};

enum class BGMNameEnum { BGAudio, ButtonOnClick, EatCircle, Fail, Obstacle, Ropeway, SpringJump, Succeed, Glass };

// Plays the game's effects on the shared controller, whose list has them as "Sentorra" and the name.
class MusicController : public OnlyOne<MusicController> {
public:
    std::map<std::string, Ref<AudioClip>> audioClipDic;

    void Start() override;
    void PlayAudio(BGMNameEnum bgmNameEnum, Vector3 pos = {});
};
void PlayAudio(BGMNameEnum sound);  // silent without a level

enum class BlendMode { Opaque, Cutout, Fade, Transparent };
struct ChangeStandardShader {
    static void SetupMaterialWithBlendMode(Ref<Material> material, BlendMode blendMode);
};

// Lets a texture flow over its surface.
class OffsetAnimAtUV : public Component {
public:
    bool isOffset = false;
    float offsetSpeed = 1, currentOffset = -1;
    Ref<Renderer> mesh;

    void Start() override;
    void Update() override;
};

// Hides its particle system when that has stopped, so that a pool can use it again.
class ParticleSystemCallBack : public Component {
public:
    Ref<ParticleSystem> particle;

    void Awake() override;
    void OnParticlesStopped() override { object->SetActive(false); }
    void SetColor(Color color) { particle->startColor = color; }
};

// A desktop toy: Q and W pull a row of things sideways, each following the one before it.
class Move : public Component {
public:
    List<Ref<SceneObject>> brick;
    float range = 10;

    void Update() override;

private:
    void Follow(int i, float x);
    Routine Approach(int i, float x);
    List<RoutineHandle> temp_;  // one for each thing
};

}
