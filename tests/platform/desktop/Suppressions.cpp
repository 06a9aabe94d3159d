// This library leaks memory if nobody answers its messages.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1.so";
}
