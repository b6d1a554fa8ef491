#include "platform/disc.h"

#include <mntent.h>

#include <cstdio>
#include <memory>
#include <string_view>

std::string FindOpticalDisc() {
  const std::unique_ptr<FILE, int (*)(FILE*)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
  if (!mounts) return {};
  while (const mntent* mount = getmntent(mounts.get())) {
    const std::string_view type = mount->mnt_type, device = mount->mnt_fsname;
    if (type == "iso9660" || type == "udf" || (type.ends_with("cdda") && device.starts_with("/dev/"))) {
      return mount->mnt_dir;
    }
  }
  return {};
}
