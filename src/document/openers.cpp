#include "document/openers.h"

FileOpeners& Openers() {
  static FileOpeners openers;
  return openers;
}
