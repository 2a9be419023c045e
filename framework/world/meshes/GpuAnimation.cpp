#include "framework/world/meshes/GpuAnimation.h"
#include "engine/core/clock.h"
#include "framework/world/World.h"

DESCRIBE(GlobalConstants) { CONSTANTS(SampleFrameRate) }
DESCRIBE(GpuAnimationData) { FIELDS(startFrameIndex, nbrOfFramesPerSample, nbrOfInBetweenSamples, loop, nextStateIndex) }
DESCRIBE(GpuAnimatorControl) {
    FIELDS(animationID, blendFactor, speedFactor, attackID, attackLoopInterval, interval, useAttackLoopInterval)
}
DESCRIBE(GpuAnimatorStateComponent) { FIELDS(currentNormalizedTime, previousNormalizedTime, stoppedCurrent, stoppedPrevious) }
DESCRIBE(GpuAnimatorControlStates) { VALUES(Start, Stop, KeepCurrentState) }
DESCRIBE(AnimationMatricesTexture) { FIELDS(skinnedMeshRenderer, texture) }
DESCRIBE(EcsGpuMaterial) { FIELDS(skinnedMeshRenderer, material) }
DESCRIBE(IndexAndCount) { FIELDS(index, count) }

// ---- the step ------------------------------------------------------------------------------------------------------------------

void GpuAnimatorStep::SetAnimatorState(int id) {
    if (!Has(id)) return;
    if (id != std::exchange(control.animationID, id)) state.currentNormalizedTime = 0;
    state.stoppedCurrent = false;
}

std::optional<Vector4> GpuAnimatorStep::Update(float deltaTime) {
    if (!Has(control.animationID) || (control.useAttackLoopInterval && !Has(control.attackID))) return {};
    if (state.stoppedCurrent) SetAnimatorState(clips[control.animationID].nextStateIndex);
    if (control.useAttackLoopInterval &&
        (control.animationID == control.attackID || control.animationID == clips[control.attackID].nextStateIndex)) {
        control.interval += deltaTime;
        if (control.interval > control.attackLoopInterval) {
            SetAnimatorState(control.attackID);
            control.interval = 0;
        }
        state.stoppedCurrent = false;
    }
    const GpuAnimationData& clip = clips[control.animationID];
    if (state.stoppedCurrent || clip.nbrOfFramesPerSample < 2) return {};
    return UpdateAnimatorState(clip, deltaTime);
}

Vector4 GpuAnimatorStep::UpdateAnimatorState(const GpuAnimationData& clip, float deltaTime) {
    UpdateAnimationNormalizedTime(clip, deltaTime);
    const float steps = float(clip.nbrOfFramesPerSample - 1), at = state.currentNormalizedTime * steps;
    const float frame = std::min(std::floor(at), steps - 1);  // the end is the whole way from the last frame but one
    return {1, at - frame, float(clip.startFrameIndex) + frame, 0};
}

void GpuAnimatorStep::UpdateAnimationNormalizedTime(const GpuAnimationData& clip, float deltaTime) {
    const float span = float(clip.nbrOfFramesPerSample - 1) / GlobalConstants::SampleFrameRate;
    float& time = state.currentNormalizedTime;
    time = (time * span + control.speedFactor * deltaTime) / span;
    if (clip.loop && !(control.useAttackLoopInterval && control.animationID == control.attackID)) time = std::fmod(time, 1.f);
    else if (time >= 1) {
        time = 1;
        state.stoppedCurrent = true;
    }
}

// ---- the table of clips --------------------------------------------------------------------------------------------------------

bool GpuAnimationDataArray::GetElement(int hash, IndexAndCount& indexAndCount) const {
    auto found = rangeHashMap.find(hash);
    indexAndCount = found == rangeHashMap.end() ? IndexAndCount() : found->second;
    return found != rangeHashMap.end();
}

IndexAndCount GpuAnimationDataArray::GetOrCreateElement(int hash, const List<GpuAnimationData>& shareGpuAnimationData) {
    for (auto& clip : shareGpuAnimationData)
        if (clip.nbrOfFramesPerSample < 2) throw Error("a baked clip needs two frames or more");
    IndexAndCount block;
    if (!GetElement(hash, block)) rangeHashMap.emplace(hash, block = AllocateElement(shareGpuAnimationData.count()));
    if (block.count != shareGpuAnimationData.count())
        throw Error(Format("the model {} has {} clips, not {}", hash, block.count, shareGpuAnimationData.count()));
    std::ranges::copy(shareGpuAnimationData, animDataList.begin() + block.index);
    return block;
}

IndexAndCount GpuAnimationDataArray::AllocateElement(int count) {
    if (count < 0 || count >= Max) throw Error(Format("a model can have {} clips at most, not {}", Max - 1, count));
    allocatedCount += count;
    int& head = freeCountAtIndex[size_t(count)];
    if (head >= 0) {
        freeCount -= count;
        return {std::exchange(head, int(animDataList[head].nextStateIndex)), count};
    }
    animDataList.resize(animDataList.size() + size_t(count));
    return {animDataList.count() - count, count};
}

void GpuAnimationDataArray::FreeNode(IndexAndCount& indexAndCount) {
    if (Clips(indexAndCount).empty()) return;
    const auto [index, count] = std::exchange(indexAndCount, {});
    allocatedCount -= count;
    freeCount += count;
    animDataList[index].nextStateIndex = std::exchange(freeCountAtIndex.at(size_t(count)), index);
}

std::span<const GpuAnimationData> GpuAnimationDataArray::Clips(IndexAndCount block) const {
    if (block.index < 0 || block.count < 0 || block.count > animDataList.count() - block.index) return {};
    return {animDataList.data() + block.index, size_t(block.count)};
}

// ---- the chunk -----------------------------------------------------------------------------------------------------------------

void GpuAnimatorChunk::ScheduleStep() {
    constexpr int Batch = 128;
    currentJobHandle.Wait();
    auto job = [this, deltaTime = Time::frameTime()](int begin, int end) {
        for (int i = begin; i < end; ++i) {
            GpuAnimatorStep step{gpuAnimationDataArray.Clips(animationDataIndexArr[i]), animationStateArr[i], animatorControlArr[i]};
            if (auto vector = step.Update(deltaTime)) shaderParamArr[i] = *vector;
        }
    };
    currentJobHandle = Jobs::ParallelFor(count, Batch, job, std::max(World::workerCount, 1));
}

void GpuAnimatorChunk::RemoveAtSwapBack(int index) {
    ArrayExtensions::RemoveAtSwapBack(index, count, shaderParamArr, animationStateArr, animationDataIndexArr, animatorControlArr);
    Chunk::RemoveAtSwapBack(index);
}

void GpuAnimatorChunk::SetCapacity(int newCapacity) {
    ArrayExtensions::ResizeArray(newCapacity, shaderParamArr, animationStateArr, animationDataIndexArr, animatorControlArr);
    Chunk::SetCapacity(newCapacity);
}
