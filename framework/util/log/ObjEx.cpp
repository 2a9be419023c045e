/*
 * Passes lists of values on to StringEx::print with an empty first value, for C++ and scripts.
 */
#include "framework/util/log/ObjEx.h"

#include "framework/util/StringEx.h"

using namespace engine;

DESCRIBE(ObjEx) {
    METHOD(Print, [](const Value&, const List<Value>& values) { ObjEx::Print(values); })  // scripts name an object first
}

void ObjEx::Print(const List<Value>& values) { Dravo::Base::StringEx::print(Value(), values); }
