# Installs what is missing and builds. ./run and ./test read this; call them, not this.
set -euo pipefail
cd "$(dirname "$0")"

needs=(g++ cmake ninja-build qt6-base-dev libqt6sql6-sqlite libqt6sql6-odbc libqt6svg6 libssl-dev qt6-translations-l10n fonts-noto-cjk)

is_installed() {
    dpkg-query -W -f='${Status}' "$1" 2>/dev/null | grep -q 'ok installed'
}

install_missing() {
    local missing=() package
    for package in "$@"; do
        is_installed "$package" || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local as_root=()
    [ "$(id -u)" -eq 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

build() { # everything, or one target
    [ -f build/release/build.ninja ] || echo "Building (the first time takes a few minutes) ..."
    cmake -S . -B build/release -G Ninja -DCMAKE_BUILD_TYPE=Release >/dev/null
    cmake --build build/release --target "${1:-all}" -- --quiet
}
