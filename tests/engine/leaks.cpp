// The window system keeps a little memory until the program ends.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libdbus";
}
