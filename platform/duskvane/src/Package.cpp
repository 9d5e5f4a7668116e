/*
 * Checks a package's signature, derives the file name it may be kept under, and writes it to disk,
 * unpacking archives through libarchive. The caller has to run isSigned and fileNameOf first,
 * since store repeats neither check. staysInside judges both the package's own name and the path
 * of each archive entry.
 */
#include "Package.h"

#include <QDir>
#include <QRegularExpression>

#include <archive.h>
#include <archive_entry.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <memory>

namespace {

// Result is a parameter because some release functions return int and others void.
template<class T, class Result>
auto owned(T* handle, Result (*release)(T*)) {
    return std::unique_ptr<T, Result (*)(T*)>(handle, release);
}

// Compares whole path components: "a/../b" is refused, "a..b" is not. A zero character would cut
// the path short in the system's file calls.
bool staysInside(const QString& path) {
    return !path.isEmpty() && !path.startsWith('/') && !path.split('/').contains("..") && !path.contains(QChar(0));
}

bool extractFile(archive* reader, archive_entry* entry, const QString& path) {
    QFile file(path);
    // NewOnly makes an entry fail that would overwrite an earlier one or the stored package
    // itself.
    if (!QDir().mkpath(QFileInfo(path).path()) || !file.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        return false;
    if (archive_entry_perm(entry) & S_IXUSR)
        file.setPermissions(file.permissions() | QFile::ExeOwner);
    return archive_read_data_into_fd(reader, file.handle()) == ARCHIVE_OK;
}

// Links are refused: a later entry could leave the folder through one.
bool extract(archive* reader, archive_entry* entry, const QDir& folder) {
    const QString name = QFile::decodeName(archive_entry_pathname(entry));
    // A hard link can carry the type of a regular file, so it needs its own test; symbolic links
    // fail the type tests below.
    if (!staysInside(name) || archive_entry_hardlink(entry))
        return false;
    const QString path = folder.path() + '/' + name;
    if (archive_entry_filetype(entry) == AE_IFDIR)
        return QDir().mkpath(path);
    return archive_entry_filetype(entry) == AE_IFREG && extractFile(reader, entry, path);
}

bool unpack(const QByteArray& package, const QDir& folder) {
    const auto reader = owned(archive_read_new(), archive_read_free);
    archive_read_support_filter_gzip(reader.get());
    archive_read_support_format_tar(reader.get());
    archive_read_support_format_zip(reader.get());
    if (archive_read_open_memory(reader.get(), package.constData(), package.size()) != ARCHIVE_OK)
        return false;
    archive_entry* entry = nullptr;
    int status = ARCHIVE_OK;
    while ((status = archive_read_next_header(reader.get(), &entry)) == ARCHIVE_OK)
        if (!extract(reader.get(), entry, folder))
            return false;
    // Only the regular end of the archive counts; a mere warning fails too.
    return status == ARCHIVE_EOF;
}

} // namespace

bool isSigned(const Release& release, const QByteArray& package, const QByteArray& publicKey) {
    const auto text = owned(BIO_new_mem_buf(publicKey.constData(), publicKey.size()), BIO_free);
    const auto key = owned(text ? PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr) : nullptr, EVP_PKEY_free);
    const auto context = owned(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // The signature covers the version, a newline and the package, so a package signed as
    // "2.1\n..." doesn't pass under another version.
    const QByteArray version = release.version.toString().toLatin1() + '\n';
    const auto* const signature = reinterpret_cast<const unsigned char*>(release.signature.constData());
    // Verification answers 0 or a negative number for failure, hence the comparison with 1.
    return key && context && EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
           EVP_DigestVerifyUpdate(context.get(), version.constData(), version.size()) == 1 &&
           EVP_DigestVerifyUpdate(context.get(), package.constData(), package.size()) == 1 &&
           EVP_DigestVerifyFinal(context.get(), signature, release.signature.size()) == 1;
}

QString fileNameOf(const Release& release) {
    // Decoded before it is tested: "a%2Fb" becomes "a/b" and is refused.
    const QString name = QUrl::fromPercentEncoding(release.package.fileName(QUrl::FullyEncoded).toLatin1());
    return staysInside(name) && !name.contains('/') ? name : QString();
}

bool store(const QByteArray& package, const QString& name, const QDir& folder) {
    QFile file(folder.path() + '/' + name);
    // The flush brings write errors to light while they can still be returned.
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly) || file.write(package) != package.size() || !file.flush())
        return false;
    return !name.contains(QRegularExpression(R"(\.(tar|tar\.gz|tgz|zip)$)")) || unpack(package, folder);
}
