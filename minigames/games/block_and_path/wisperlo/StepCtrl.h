#pragma once
#include "engine/draw/shapes.h"
#include "minigames/games/block_and_path/wisperlo/GameMgr.h"

namespace Wisperlo {

// A board with the outline to match. Its child "ToCut" is sawn away, and what remains is "Inside".
class StepCtrl : public Component {
public:
    List<int> targetIndexList;  // the outline: places on the grid, in order
    float m_fadeTime = 1;

    void Awake() override;
    void Start() override { SetChangeStatus(); }
    void Update() override;
    void OnDestroy() override;

    void CreateLine();  // shows the player's ring on the board
    void SetStepLineStatus(bool shown);
    void UpdatePoint(int index, Vector3 pos);
    void SetChangeStatus();  // waits
    void SetCommon();        // its cut is about to begin
    void SetCommonStatus();
    void StartSaw();
    void DisappearFx();
    void KillTweens() { m_twList.Kill(); }

private:
    Ref<Material> Wood() const { return m_toCutMeshRenderer->material(); }
    Tween Change(Color StepCtrl::*colour, Color from, Color to, float seconds);
    void ComeForward();

    Ref<ShapePolyline> line_;
    Ref<MeshRenderer> m_toCutMeshRenderer;
    Ref<Transform> m_insideTran;
    Color m_initColor, m_initEmissionColor;
    bool m_isChange = false;  // these two go to the material in every frame
    Color m_changeColor, m_changeEmissionColor;
    Vector3 m_initScale, m_initInsideScale;
    TweenList m_twList, m_twOtherList;  // of its colours; of the cut
};

// Gives the piece within a board its form: the board's outline, made solid.
class Relief : public Component {
public:
    float depth = 4;
    float inset = 0;  // how far it stays within the outline

    void Awake() override;
};

}
