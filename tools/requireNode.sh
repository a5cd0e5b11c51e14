# For ./run and ./test: an older Node would fail at the first new word, and not say why.
version=$(node -p 'const [major, minor] = process.versions.node.split("."); major * 100 + +minor' 2>/dev/null)
if [ "${version:-0}" -lt 2019 ]; then
  echo "Parlevo needs Node 20.19 or later${version:+; this is $(node -v)}. See https://nodejs.org" >&2
  exit 1
fi
