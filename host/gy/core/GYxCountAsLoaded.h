#pragma once

// While it lives, what is made or changed in the graph counts as loaded, and nothing is computed for it: for
// migrations that put a document into today's form and keep what it says. A node that is marked edited still
// computes.
class GYxCountAsLoaded {
public:
  GYxCountAsLoaded() { ++s_scopes; }
  GYxCountAsLoaded(GYxCountAsLoaded const&) = delete;
  GYxCountAsLoaded& operator=(GYxCountAsLoaded const&) = delete;
  ~GYxCountAsLoaded() { --s_scopes; }

  static bool IsActive() { return s_scopes > 0; }

private:
  static inline int s_scopes = 0;
};
