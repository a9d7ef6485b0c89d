// Graphics drivers are unloaded with the last window. What they still hold would then look like a leak that nobody can
// name; so in tests every library stays.
extern "C" int dlclose(void*) { return 0; }
