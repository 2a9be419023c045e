#include "engine/animation/behaviour-tree.h"
#include "engine/core/begins-anew.h"

namespace engine {

DESCRIBE(BehaviourTask::Status) { VALUES(Running, Succeeded, Failed) }
DESCRIBE(BehaviourTask) {
    FIELDS(status)
    STATICS(current)
    METHODS(Succeed, Fail)
}

std::shared_ptr<BehaviourTask> BehaviourTask::current;
static const BeginsAnew noTask(BehaviourTask::current);

}
