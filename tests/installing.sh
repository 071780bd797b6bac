#!/usr/bin/env bash
# Installs the build folder that the argument names into a temporary prefix, and starts the program from there, as a
# desktop on Wayland does that starts Fcitx itself.
set -euo pipefail
scratch=$(realpath "$(mktemp -d)")
prefix=$scratch/prefix
program=
exec {screen}< <(exec Xvfb -displayfd 1 -screen 0 1366x768x24 -nolisten tcp 2>/dev/null)
server=$!
trap 'kill $program "$server" || true; rm -rf "$scratch"' EXIT

fail() {
    echo "$1" >&2
    exit 1
}

# Naming the component keeps this run from overwriting the list of files that a real installation left.
cmake --install "$1" --prefix "$prefix" --component Unspecified >/dev/null

entry=$prefix/share/applications/kestrin.desktop
desktop-file-validate "$entry"
command=$prefix/bin/$(sed -n 's/^Exec=//p' "$entry")
[ -s "$prefix/share/icons/hicolor/scalable/apps/$(sed -n 's/^Icon=//p' "$entry").svg" ] || fail "The icon is missing."
[ "$(ls "$prefix/lib")" = kestrin ] || fail "The libraries are not in a folder of their own."

read -r display <&"$screen" || fail "The X server doesn't start."
env -i HOME="$scratch" LANG=C.UTF-8 DISPLAY=":$display" WAYLAND_DISPLAY=none ASAN_OPTIONS=detect_leaks=0 "$command" &
program=$!

has_new_books() {
    [ "$(sqlite3 -readonly "$scratch/.local/share/kestrin/books.db" 'select count(*) from emp_user' 2>&1)" = 1 ]
}
until has_new_books; do
    [ -d "/proc/$program" ] || { program= && fail "The installed program ended by itself."; }
    [ $SECONDS -lt 120 ] || fail "The installed program created no books."
    sleep 0.1
done
sleep 1 # The login opens meanwhile.

# Other tests are using the build folder, so it can't be taken away. The kernel tells which files the program uses.
loaded=$(cat "/proc/$program/maps")
grep -qF "$prefix/lib/kestrin/" <<<"$loaded" || fail "The program doesn't run on the installed libraries."
! grep -F "$(realpath "$1")/" <<<"$loaded" || fail "The installed program depends on the build folder."
grep -qF /platforminputcontexts/libfcitx5 <<<"$loaded" || fail "The program doesn't ask Fcitx for Chinese."
