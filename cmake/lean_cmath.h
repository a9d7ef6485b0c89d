// The first of the precompiled headers. GCC's <cmath> makes each file compile Bessel functions and the like, which
// nobody here calls: a quarter of what the standard headers cost.
#if __has_include(<bits/c++config.h>)
#include <bits/c++config.h>
#undef _GLIBCXX_USE_STD_SPEC_FUNCS
#endif
