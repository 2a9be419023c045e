#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/component_games/voskitteron/GridMgr.h"

namespace DezoroRevo::VoSkitteron {

enum class EUIKey { Back, Up, Down, Left, Right, Nothing };

// A step of a level's guide: the button to press, and a text from the game's table.
struct EUIKeyAndTutKey {
    EUIKey key = EUIKey::Back;
    std::string tutKey;
};

// The five buttons, and the guide that lets only one of them through.
class UIMgr : public trelm::UIMgr {
public:
    Ref<Button> up, down, right, left, back;
    Ref<Text> levelLabal, tutText;
    Ref<RectTransform> fingerImgRect;
    List<EUIKeyAndTutKey> keyList;
    int keyListPointer = -1;
    float nextTimer = 0;              // when the guide last went on; presses wait a moment after it
    float highlightBtnDelay = 0.25f;  // until a highlighted button works
    Ref<Button> curBtnHighlighted;

    Ref<Button> ButtonOf(Vector2Int dir) const;  // none for (0, 0)
    bool CheckBtnAndDir(Vector2Int dir, bool isBack) const;
    bool NotHighlight(Vector2Int dir, bool isBack);  // each press asks whether it counts
    void NextKey();
    void Highlight(Ref<Button> btn);
    void ShowTut(const std::string& strKey);  // "": hides it
    void StopCo();
    void SetAllNormal();

    void ShowLevel(int levelIndex);
    Routine OnGameLoaded();
    Routine OnGameRun() { co_await NextFrame(); }
    void OnGameEndRun(bool) { ShowButtons(false); }

protected:
    Ref<Camera> canvasCamera() const override { return hub()->uiCam; }

private:
    List<Ref<Button>> Buttons() const { return {back, up, down, left, right}; }
    void ShowButtons(bool shown);
    void Release();
    void HideFinger() { fingerImgRect->object->SetActive(false); }
    Routine PointAt(Ref<Button> btn);
    RoutineHandle co;
};

}
