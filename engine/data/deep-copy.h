#pragma once
#include "engine/core/describe.h"

namespace engine {

// A copy that shares no record with the original, as far as the fields are described. What was shared within it is shared within the
// copy, circles too; callbacks and events are empty; references to objects stay. A shared record is copied as its pointer's class.
Value DeepCopy(const Value& original);
template<class T> T DeepCopy(const T& original) { return *DeepCopy(Value(original)).template If<T>(); }

// Sets each field or property of the target for which the source has one of that name and a fitting type.
void CopyLikeMembers(void* target, const Class& targetClass, const void* source, const Class& sourceClass);
template<class A, class B> void CopyLikeMembers(A& target, const B& source) { CopyLikeMembers(&target, classOf<A>, &source, classOf<B>); }

}
