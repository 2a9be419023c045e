#pragma once
#include "engine/draw/renderer.h"
#include "framework/world/Chunk.h"
#include <cfloat>

// Baked animation: a model's states are frames that the graphics card holds, and an instance owns only its time.

struct GlobalConstants {
    static constexpr int SampleFrameRate = 30;
};

// One state of a model.
struct GpuAnimationData {
    int startFrameIndex = 0;
    int nbrOfFramesPerSample = 0;   // its frames
    int nbrOfInBetweenSamples = 0;  // not read
    bool loop = false;
    int nextStateIndex = -1;  // entered after its end
};

// What the caller steers.
struct GpuAnimatorControl {
    int animationID = 0;
    float blendFactor = 0, speedFactor = 1;
    int attackID = 0;
    float attackLoopInterval = FLT_MAX;  // the attack rhythm: seconds from one attack to the next,
    float interval = 0;                  // and since the last
    bool useAttackLoopInterval = false;
};

// What the step updates.
struct GpuAnimatorStateComponent {
    float currentNormalizedTime = 0, previousNormalizedTime = 0;
    bool stoppedCurrent = false, stoppedPrevious = false;
};

enum class GpuAnimatorControlStates { Start, Stop, KeepCurrentState };

// What a baker leaves in a model's data; nothing reads these two.
struct AnimationMatricesTexture {
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    Ref<Texture> texture;
};
struct EcsGpuMaterial {
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    Ref<Material> material;
};

struct IndexAndCount {
    int index = -1, count = 0;
};

// The animation of one instance, over its records wherever they lie.
struct GpuAnimatorStep {
    std::span<const GpuAnimationData> clips;
    GpuAnimatorStateComponent& state;
    GpuAnimatorControl& control;

    bool Has(int id) const { return size_t(id) < clips.size(); }
    void SetAnimatorState(int id);  // the same one goes on; an unknown one is ignored
    // The shader's vector: (1, share of the way to the next frame, frame, 0). None while it stands still, or for a wrong number of a state.
    std::optional<Vector4> Update(float deltaTime);

private:
    Vector4 UpdateAnimatorState(const GpuAnimationData& clip, float deltaTime);
    void UpdateAnimationNormalizedTime(const GpuAnimationData& clip, float deltaTime);
};

// The clips of all models, once for each, block after block.
class GpuAnimationDataArray {
public:
    static constexpr int Max = 64;  // a block is shorter

    List<GpuAnimationData> animDataList;
    int freeCount = 0, allocatedCount = 0;  // clips

    GpuAnimationDataArray() { freeCountAtIndex.fill(-1); }
    bool GetElement(int hash, IndexAndCount& indexAndCount) const;
    IndexAndCount GetOrCreateElement(int hash, const List<GpuAnimationData>& shareGpuAnimationData);  // writes them anew; throws Error
    IndexAndCount AllocateElement(int count);
    void FreeNode(IndexAndCount& indexAndCount);
    std::span<const GpuAnimationData> Clips(IndexAndCount block) const;  // none for a block outside the table

private:
    std::array<int, Max> freeCountAtIndex;  // by length, the block freed last; its first clip's nextStateIndex leads to the one before
    std::unordered_map<int, IndexAndCount> rangeHashMap;
};

class GpuAnimatorChunk : public Chunk {
public:
    List<Vector4> shaderParamArr;
    List<GpuAnimatorStateComponent> animationStateArr;
    List<IndexAndCount> animationDataIndexArr;
    List<GpuAnimatorControl> animatorControlArr;
    GpuAnimationDataArray gpuAnimationDataArray;

    ~GpuAnimatorChunk() override { currentJobHandle.Wait(); }
    void ScheduleStep();  // all elements go on by a frame, beside the main thread: see currentJobHandle

private:
    void RemoveAtSwapBack(int index) override;
    void SetCapacity(int newCapacity) override;
};
