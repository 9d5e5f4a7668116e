#pragma once

#include <QFile>

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

// A folder that is the machine's, as most people have it: to be read. For that root gives up the right to write
// everywhere, as long as the test program runs.
class ForeignFolder {
public:
    explicit ForeignFolder(const QString& path)
        : _path(path)
        , _permissions(QFile::permissions(path)) {
        __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
        __user_cap_data_struct rights[2]{};
        syscall(SYS_capget, &header, rights);
        for (auto* const set : {&rights[0].permitted, &rights[0].effective})
            *set &= ~(1U << CAP_DAC_OVERRIDE);
        syscall(SYS_capset, &header, rights);
        QFile::setPermissions(path, QFile::ReadOwner | QFile::ExeOwner);
    }
    ForeignFolder(const ForeignFolder&) = delete;
    ~ForeignFolder() { QFile::setPermissions(_path, _permissions); }

private:
    const QString _path;
    const QFile::Permissions _permissions;
};
