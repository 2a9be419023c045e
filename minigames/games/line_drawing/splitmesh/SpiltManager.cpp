#include "minigames/games/line_drawing/splitmesh/SpiltManager.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/physics/physics.h"

using namespace engine;

DESCRIBE(SplitMesh::SpiltManager, Component) {
    FIELDS(splitList, normalList, normal, meshObjParent, isMove, moveTime, levelSprte, cutCount, spriteCount, isLineOk, meshParent,
           uiCamera, uiCanvas, mainCamera, areaTextPrefab, winDlg, lossDlg, lossTips, winBg, perfectBg, condition, allArea, outline,
           winEffect, effctClip, effctAudio, guidDlg, black, yellow, leftDaoCount, leftKuaiCount)
    STATE(lossCallBack, winCallBack)
    STATICS(instance)
    METHODS(InitGameData, PlayMeshMove, ShowCutAndSpriteCount, PlayEffectAudio, ShowAreaAndResult)
}

namespace SplitMesh {

constexpr const char* GuideKey = "IsNeedGuid";
constexpr int Tolerance = 5;    // points off an equal share
constexpr int CountUpStep = 3;  // a frame
constexpr float DialogDelay = 0.3f, DialogSeconds = 1;

void SpiltManager::InitGameData(std::string spritename, int cuts, int pieces, int level) {
    auto found = std::ranges::find_if(levelSprte, [&](auto& sprite) { return sprite->name() == spritename; });
    if (found != levelSprte.end()) {
        auto shown = GetComponent<SpriteRenderer>();
        shown->sprite = *found;
        shown->material()->mainTexture(shown->sprite->texture);
    }
    cutCount = cuts;
    spriteCount = pieces;
    if (level != 1 || Preferences::GetInt(GuideKey, 1) != 1) return;
    guidDlg->SetActive(true);
    Preferences::SetInt(GuideKey, 0);
}

void SpiltManager::PlayMeshMove() {
    LogInfo(Format("splitList.Count{}", splitList.count()));
    for (int i = 0; i < splitList.count(); ++i) {
        splitList[i]->isMove = true;
        splitList[i]->dir = i % 2 ? normal : -normal;
    }
    splitList.clear();
}

void SpiltManager::ShowCutAndSpriteCount(int count) {
    for (int i = 0; i < leftDaoCount->childCount(); ++i) leftDaoCount->child(i)->object->SetActive(i < count);
    const int made = meshObjParent->childCount();
    for (int i = 0; i < leftKuaiCount->childCount(); ++i) {
        leftKuaiCount->child(i)->object->SetActive(i < std::max(made, spriteCount));
        leftKuaiCount->child(i)->GetComponent<Image>()->sprite(i < made ? yellow : black);
    }
}

void SpiltManager::PlayEffectAudio(std::string cue) {
    const int index = List<std::string>{"cut", "lose", "measure", "perfect", "win"}.IndexOf(cue);
    if (index >= 0 && index < effctClip.count()) effctAudio->clip(effctClip[index]);
    effctAudio->Play();
}

// ---- the result ----------------------------------------------------------------------------------------------------------------

void SpiltManager::ShowAreaAndResult() {
    int missing = 100;
    for (auto& child : meshObjParent->children()) {
        auto piece = child->GetComponent<SplitObject>();
        mesjList.Add(piece);
        auto renderer = child->GetComponent<MeshRenderer>();
        renderer->sharedMaterial(outline);
        renderer->material()->mainTexture(GetComponent<SpriteRenderer>()->material()->mainTexture());
        piece->perCount = allArea > 0 ? int(100 * float(ToNumber(Fill("{0:F2}", piece->area / allArea)).value_or(0))) : 0;
        missing -= piece->perCount;
    }
    if (missing > 0 && !mesjList.empty()) {
        std::ranges::stable_sort(mesjList, {}, [](auto& piece) { return piece->perCount; });
        mesjList[0]->perCount += missing;
    }
    for (auto& piece : mesjList) {
        auto label = Instantiate(areaTextPrefab, uiCanvas->transform);
        const Vector3 onScreen = mainCamera->WorldToScreenPoint(piece->GetComponent<Collider>()->bounds().center);
        Vector2 place;
        UiGeometry::ScreenToLocalPoint(As<RectTransform>(uiCanvas->transform), onScreen, uiCamera, place);
        label->transform->localScale(Vector3::one);
        label->transform->localPosition(place);
        StartRoutine(ShowAreaTextAdd(label->GetComponent<Text>(), piece->perCount));
    }
    StartRoutine(ShowWinOrLossDlg());
}

Routine SpiltManager::ShowAreaTextAdd(Ref<Text> textObj, int perCount) {
    for (int shown = 0; shown < perCount; shown += CountUpStep) {
        co_await EndOfFrame();
        textObj->text(Format("{}%", shown));
    }
    textObj->text(Format("{}%", perCount));
}

Routine SpiltManager::ShowWinOrLossDlg() {
    co_await Seconds(DialogDelay);
    condition->SetActive(false);
    const int pieces = meshObjParent->childCount();
    int worst = 0;
    for (auto& piece : mesjList) worst = std::max(worst, std::abs(piece->perCount - 100 / std::max(pieces, 1)));
    const bool won = pieces == spriteCount && worst <= Tolerance;
    if (won) {
        winDlg->SetActive(true);
        (worst == 0 ? perfectBg : winBg)->SetActive(true);
        if (worst == 0) winEffect->SetActive(true);
        PlayEffectAudio(worst == 0 ? "perfect" : "win");
    } else {
        PlayEffectAudio("lose");
        lossDlg->SetActive(true);
        lossTips->text(pieces != spriteCount ? "块数不符合要求！" : "面积差距太大了！");
        for (auto& piece : mesjList) piece->GetComponent<MeshRenderer>()->material()->SetFloat("_isGray", 1);
    }
    co_await Seconds(DialogSeconds);
    (won ? winCallBack : lossCallBack).Try();
}

}
