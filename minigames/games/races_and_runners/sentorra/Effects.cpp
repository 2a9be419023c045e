#include "minigames/games/races_and_runners/sentorra/Effects.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/host/components/Music.h"

using namespace engine;

DESCRIBE(SentorraMiniGame::MaterialsColorEnum) { VALUES(Yellow, Green, Red, Blue, Purple) }
DESCRIBE(SentorraMiniGame::BGMNameEnum) { VALUES(BGAudio, ButtonOnClick, EatCircle, Fail, Obstacle, Ropeway, SpringJump, Succeed, Glass) }
DESCRIBE(SentorraMiniGame::MusicController, Component) {
    STATE(audioClipDic)
    STATICS(instance)
    METHODS(PlayAudio)
    METHOD(PlayAudio, [](Ref<Self> music, SentorraMiniGame::BGMNameEnum sound) { music->PlayAudio(sound); })
}
DESCRIBE(SentorraMiniGame::BlendMode) { VALUES(Opaque, Cutout, Fade, Transparent) }
DESCRIBE(SentorraMiniGame::ChangeStandardShader) { METHODS(SetupMaterialWithBlendMode) }
DESCRIBE(SentorraMiniGame::OffsetAnimAtUV, Component) {
    FIELDS(isOffset, offsetSpeed, mesh)
    STATE(currentOffset)
}
DESCRIBE(SentorraMiniGame::ParticleSystemCallBack, Component) {
    STATE(particle)
    METHODS(SetColor)
}
DESCRIBE(SentorraMiniGame::Move, Component) { FIELDS(brick, range) }

namespace SentorraMiniGame {

// ---- shuffling -----------------------------------------------------------------------------------------------------------------

static void Shuffle(ColorList& list, int count) {
    for (int i = 0; i < count; ++i) std::swap(list[i], list[Random::Range(0, count)]);
}
void ArrayHelper::OutOfOrder(ColorList& list) { Shuffle(list, list.count()); }
void ArrayHelper::OutOfOrderAtIndex(ColorList& list, int arrayMinIndex, int arrayMaxIndex) {
    if (arrayMinIndex <= 0) Shuffle(list, std::min(list.count(), arrayMaxIndex));
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void MusicController::Start() {
    auto shared = tq::MiniGameBase::MusicController::Instance;
    for (auto& item : shared->FX) audioClipDic[item.Name] = item.audioClip;
    shared->BGM_AS->Play();
}
void MusicController::PlayAudio(BGMNameEnum sound, Vector3 pos) {
    tq::MiniGameBase::MusicController::Instance->PlayFX(Format("Sentorra{}", EnumName(sound)), pos);
}
void PlayAudio(BGMNameEnum sound) {
    if (MusicController::instance) MusicController::instance->PlayAudio(sound);
}

// ---- materials and particles ---------------------------------------------------------------------------------------------------

void ChangeStandardShader::SetupMaterialWithBlendMode(Ref<Material> material, BlendMode blendMode) {
    enum { Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10 };
    static const struct {
        const char *type, *keyword;
        int source, target, writesDepth, queue;
    } modes[] = {{"", "", One, Zero, 1, -1},
                 {"TransparentCutout", "_ALPHATEST_ON", One, Zero, 1, 2450},
                 {"Transparent", "_ALPHABLEND_ON", SourceAlpha, OneMinusSourceAlpha, 0, 3000},
                 {"Transparent", "_ALPHAPREMULTIPLY_ON", One, OneMinusSourceAlpha, 0, 3000}};
    auto& mode = modes[int(blendMode)];
    material->SetOverrideTag("RenderType", mode.type);
    material->SetInt("_SrcBlend", mode.source);
    material->SetInt("_DstBlend", mode.target);
    material->SetInt("_ZWrite", mode.writesDepth);
    for (auto& other : modes) material->DisableKeyword(other.keyword);
    if (*mode.keyword) material->EnableKeyword(mode.keyword);
    material->renderQueue(mode.queue);
    material->SetFloat("_Mode", float(blendMode));
}

void OffsetAnimAtUV::Start() {
    if (!mesh) mesh = GetComponent<Renderer>();
    if (!isOffset || !mesh) enabled(false);
}
void OffsetAnimAtUV::Update() {
    currentOffset -= offsetSpeed * Time::frameTime();
    mesh->material()->mainTextureOffset({0, currentOffset});
}

void ParticleSystemCallBack::Awake() {
    particle = GetComponent<ParticleSystem>();
    particle->stopAction = StopAction::Callback;
}

// ---- the toy -------------------------------------------------------------------------------------------------------------------

void Move::Update() {
    const int way = Input::KeyHeld(Key::Q) - Input::KeyHeld(Key::W);
    if (!way || brick.empty()) return;
    brick[0]->transform->Translate({float(way) * range * Time::frameTime(), 0, 0}, true);
    Follow(1, brick[0]->transform->position().x);
}

void Move::Follow(int i, float x) {
    if (i >= brick.count()) return;
    temp_.resize(brick.size());
    StopRoutine(temp_[i]);
    temp_[i] = StartRoutine(Approach(i, x));
}

Routine Move::Approach(int i, float x) {
    co_await Seconds(0.05f);
    Follow(i + 1, x);
    auto t = brick[i]->transform;
    for (float share = 0.1f; std::fabs(t->position().x - x) > 0.05f; share += Time::frameTime()) {
        t->position({Lerp(t->position().x, x, share), t->position().y, t->position().z});
        co_await NextFrame();
    }
    t->position({x, t->position().y, t->position().z});
}

}
