// `Tuple`: three values under one name, for whoever takes a single argument.
#pragma once

namespace client {

template <typename First, typename Second, typename Third>
struct Tuple {
    First Item1;
    Second Item2;
    Third Item3;
};

}  // namespace client
