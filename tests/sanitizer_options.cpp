// The browser engine and the font library are not built for the address sanitizer: what it finds there is noise.
extern "C" const char* __asan_default_options() { return "detect_leaks=0:new_delete_type_mismatch=0"; }
