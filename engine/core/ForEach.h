// FOR_EACH(f, context, a, b, c) expands to f(context, a) f(context, b) f(context, c). It takes up to about 300 names.
#pragma once
#define FE_PARENS ()
#define FE_EXPAND(...) FE_EXPAND4(FE_EXPAND4(FE_EXPAND4(FE_EXPAND4(__VA_ARGS__))))
#define FE_EXPAND4(...) FE_EXPAND3(FE_EXPAND3(FE_EXPAND3(FE_EXPAND3(__VA_ARGS__))))
#define FE_EXPAND3(...) FE_EXPAND2(FE_EXPAND2(FE_EXPAND2(FE_EXPAND2(__VA_ARGS__))))
#define FE_EXPAND2(...) FE_EXPAND1(FE_EXPAND1(FE_EXPAND1(FE_EXPAND1(__VA_ARGS__))))
#define FE_EXPAND1(...) __VA_ARGS__
#define FOR_EACH(f, context, ...) __VA_OPT__(FE_EXPAND(FE_STEP(f, context, __VA_ARGS__)))
#define FE_STEP(f, context, first, ...) f(context, first) __VA_OPT__(FE_AGAIN FE_PARENS(f, context, __VA_ARGS__))
#define FE_AGAIN() FE_STEP
