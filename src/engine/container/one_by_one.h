// Long lists of services, made over several frames.
#pragma once

#include "engine/container/container.h"

/// A binding of this kind gives nobody anything. When the container starts and its turn comes, all that is bound under
/// a contract is made, one at each step.
struct OneByOne {
    TypeId contract;
};

/// For a service that needs a list of all: this goes right before its binding, so that it finds them made.
template <class T>
void MakeOneByOne(Container& container) {
    container.Bind<OneByOne>().FromInstance(std::make_shared<OneByOne>(OneByOne{IdOf<T>}));
}
