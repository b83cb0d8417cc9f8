#pragma once

// The release of the application that made a document.
struct BLxVersionInfo {
  int majorRelease = 0;
  int minorRelease = 0;
};
