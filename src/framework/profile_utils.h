// A stopwatch for a developer who looks for what takes time. It writes to the console.
//
//   ProfileUtils::startTotal();  load();  ProfileUtils::PrintTime(1);  show();  ProfileUtils::endTotal();
#pragma once

class ProfileUtils {
 public:
  static void startTotal();
  static void PrintTime(int tag);  // notes the time since the last call; endTotal() shows it
  static double endTotal();        // returns the whole time in milliseconds
};
