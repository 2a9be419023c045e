#include "engine/animation/behaviour-tree.h"
#include "engine/core/engine.h"

namespace engine {

DESCRIBE(BehaviourTask::Status) { VALUES(Running, Succeeded, Failed) }
DESCRIBE(BehaviourTask) {
    FIELDS(status)
    STATICS(current)
    METHODS(Succeed, Fail)
}

std::shared_ptr<BehaviourTask> BehaviourTask::current;
static const AtStage stopped(Stage::Stopped, [] { BehaviourTask::current = nullptr; });

}
