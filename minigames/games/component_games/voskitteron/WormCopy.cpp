/*
 * Plays a film of worm pictures in a loop. The Show routine calls SyncNextData once per interval;
 * that moves curIndex on, makes or destroys parts until they match the picture, and hands each
 * part its data through WormCopyPart::Sync. Stopping clears the parts and puts curIndex back to
 * -1, so the next start begins with picture 0.
 */
#include "minigames/games/component_games/voskitteron/WormCopy.h"
#include "engine/draw/sprite.h"

DESCRIBE(DezoroRevo::VoSkitteron::WormPartCopyData) { FIELDS(position, faceLocalPostion, rotation, Sprite) }
DESCRIBE(DezoroRevo::VoSkitteron::CopyDataList) { FIELDS(list) }
DESCRIBE(DezoroRevo::VoSkitteron::WormCopyDataSo, engine::DataAsset) { FIELDS(copyDataListList, keyList) }
DESCRIBE(DezoroRevo::VoSkitteron::WormCopyPart, trelm::TrelmMono) {
    FIELDS(rotator, render)
    METHODS(Sync, RenderMoveTo, KillCo)
}
DESCRIBE(DezoroRevo::VoSkitteron::WormCopy, trelm::TrelmMono) {
    FIELDS(head, prefab, interval)
    STATE(partList, curData, dataListList, curIndex)
    METHODS(StartAnim, StopAnim, SyncNextData)
}

namespace DezoroRevo::VoSkitteron {

void WormCopyPart::Sync(const WormPartCopyData& data, bool anim) {
    rotator->rotation(data.rotation);
    render->sprite = data.Sprite;
    render->transform->localPosition(data.faceLocalPostion);
    if (anim) RenderMoveTo({data.position.x, data.position.y}, 0, 0.05f);
    else transform->position(data.position);
}

void WormCopy::StartAnim() {
    StopRoutine(co);
    co = StartRoutine(Show());
}

Routine WormCopy::Show() {
    for (;;) {
        SyncNextData();
        co_await Seconds(interval);
    }
}

void WormCopy::StopAnim() {
    StopRoutine(co);
    curIndex = -1;
    Clear();
}

void WormCopy::Clear() {
    for (auto& part : partList) Destroy(part->object);
    partList.clear();
    curData.clear();
}

// After the last picture it stays away for two turns.
void WormCopy::SyncNextData() {
    // With 3 pictures, the step to 3 clears the parts and sets -2, the next step reaches -1 and
    // shows nothing, and the one after shows picture 0.
    if (++curIndex >= dataListList.count()) {
        curIndex = -2;
        return Clear();
    }
    if (curIndex < 0) return;
    curData = dataListList[curIndex].list;
    while (partList.count() < curData.count()) {
        auto part = Instantiate(partList.empty() ? prefab : partList[0], transform);
        part->object->SetActive(true);
        partList.Add(part);
    }
    while (partList.count() > curData.count()) Destroy(partList.Take(partList.count() - 1)->object);
    for (int i = 0; i < curData.count(); ++i) {
        partList[i]->render->color = {0, 0, 0, 0.42f};
        // Picture 0 is placed at once because its parts have just been made; later pictures glide
        // there in 0.05 seconds.
        partList[i]->Sync(curData[i], curIndex != 0);
    }
    // This has to follow Sync, which gives the first part the sprite from the data.
    if (!partList.empty()) partList[0]->render->sprite = head;
}

}
