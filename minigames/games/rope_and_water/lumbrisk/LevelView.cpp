#include "minigames/games/rope_and_water/lumbrisk/LevelView.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"

using namespace engine;

DESCRIBE(Lumbrisk::LevelView, Component) {
    FIELDS(backBtn, restartBtn, levelTxt)
    METHODS(UpdateLevel, OnBackBtn, OnRestartBtn)
}
DESCRIBE(Lumbrisk::TutorCtrl, Component) {
    FIELDS(points, speed, time, handObj, handNode, lineRenderer)
    METHODS(Position)
}
DESCRIBE(Lumbrisk::BezierUtils, kits::BezierUtils) {}
DESCRIBE(Lumbrisk::BezierMove, Component) {
    FIELDS(_segmentNum, _speed)
    METHODS(Init, Move)
}

namespace Lumbrisk {

void LevelView::Awake() {
    backBtn->onClick.Add({this, &LevelView::OnBackBtn});
    restartBtn->onClick.Add({this, &LevelView::OnRestartBtn});
}

void LevelView::UpdateLevel() { levelTxt->text(Format("{}-{}", LumbriskEnter::lang, LumbriskEnter::Instance()->levelId)); }

void LevelView::OnBackBtn() {
    if (auto level = LevelCtrl::Instance()) level->Decide();  // balls on their way win nothing any more
    GameMgr::Instance()->isAgain = true;
    LumbriskEnter::Instance()->GiveUp();
}

void LevelView::OnRestartBtn() {
    if (auto level = LevelCtrl::Instance()) level->isActionCheck = false;
    LumbriskEnter::Instance()->Again();
}

// ---- the hand ------------------------------------------------------------------------------------------------------------------

constexpr float Arrived = 0.25f, PauseAtEnd = 0.2f;
constexpr float PicturesPerUnit = 0.5f;

// Uniform Catmull-Rom, round and round.
Vector3 TutorCtrl::Position(float t) const {
    const int n = std::max(points.count(), 1), i = Clamp(FloorToInt(Repeat(t, float(n))), 0, n - 1);
    const float s = t - std::floor(t), s2 = s * s, s3 = s2 * s;
    auto at = [&](int k) { return points[(i + k + n) % n]->position(); };
    return at(-1) * (-0.5f * s3 + s2 - 0.5f * s) + at(0) * (1.5f * s3 - 2.5f * s2 + 1) + at(1) * (-1.5f * s3 + 2 * s2 + 0.5f * s) +
           at(2) * (0.5f * s3 - 0.5f * s2);
}

void TutorCtrl::Begin() {
    time = m_length = 0;
    m_isEnd = false;
    handObj->SetActive(true);
    handNode->position(points[0]->position());
    lineRenderer->positions = {handNode->position()};
}

void TutorCtrl::Update() {
    if (m_isEnd) return;
    const float step = speed * Time::frameTime();
    float low = time, high = std::min(time + 1, float(points.count() - 1));  // not on the way back, which may cross this one
    while (high - low > 0.0001f) {
        const float middle = (low + high) / 2;
        (Vector3::Distance(Position(middle), handNode->position()) > step ? high : low) = middle;
    }
    time = (low + high) / 2;
    handNode->position(Position(time));

    auto& line = lineRenderer->positions;
    m_length += Vector3::Distance(line.Last(), handNode->position());
    line.Add(handNode->position());
    lineRenderer->material()->mainTextureScale({m_length * PicturesPerUnit, 1});

    if (Vector3::Distance(handNode->position(), points.Last()->position()) >= Arrived) return;
    m_isEnd = true;
    handObj->SetActive(false);
    line.clear();
    m_tween = Tweens::DelayedCall(PauseAtEnd, {this, &TutorCtrl::Begin}, true);
}

// ---- along a curve -------------------------------------------------------------------------------------------------------------

void BezierMove::Init(Vector3 startPos, Vector3 controlPos, Vector3 endPos, Ref<Transform> moveTarget, float moveSpeed,
                      int /*segmentNum*/) {
    _moveTargte = moveTarget;
    _speed = moveSpeed;
    _allposArry = BezierUtils::GetBeizerList(startPos, controlPos, endPos, _segmentNum);
    _isMoveComplete = false;
    _index = 0;
}

void BezierMove::Move(Callback<void()> moveComplete) {
    if (_allposArry.empty()) return LogError("没有初始化贝赛尔曲线的所有的路径点");
    if (_isMoveComplete) return;
    const Vector3 place = _moveTargte->position(), goal = _allposArry[_index];
    if (Vector3::Distance(place, goal) > 0.1f) return _moveTargte->position(Vector3::Slerp(place, goal, _speed * Time::frameTime()));
    if (++_index < _allposArry.count()) return;
    --_index;
    _isMoveComplete = true;
    moveComplete.Try();
}

}
