#!/usr/bin/env python3
"""Finds includes that cross a border: each part may use only the parts named for it in CMakeLists.txt, and only the
engine may include a library's header (protobuf, JSON, and in the server Asio and SQLite, are free)."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
PART = re.compile(r'^part\((\S+)((?:\s+[^)]*)?)\)', re.M)
INCLUDE = re.compile(r'^\s*#include\s+(["<])([^">]+)[">]', re.M)
LIBRARIES = {
    'SDL': 'SDL2', 'AL/': 'OpenAL', 'EGL': 'EGL', 'GLES': 'OpenGL', 'btB': 'Bullet', 'bullet': 'Bullet', 'glm': 'GLM',
    'curl': 'curl', 'openssl': 'OpenSSL', 'yaml': 'libyaml', 'spdlog': 'spdlog', 'stb': 'stb', 'ft2build': 'FreeType',
    'hb': 'HarfBuzz', 'vorbis': 'libvorbis', 'tiny_gltf': 'tinygltf', 'sqlite3': 'SQLite', 'asio': 'Asio',
}
OWN_LIBRARIES = {'server': {'SQLite', 'Asio', 'OpenSSL'}, 'tables': {'OpenSSL'}}


def allowed_parts():
    """Part -> all parts that it may include: those it names, and itself."""
    text = re.sub(r'#[^\n]*', '', (ROOT / 'CMakeLists.txt').read_text())
    parts = {}
    for name, rest in PART.findall(text):
        uses = re.search(r'USES\s+([^)]*?)(?:\bLIBS\b|$)', rest, re.S)
        parts[name] = {name, *(uses.group(1).split() if uses else [])}
    return parts


def part_of(path, parts):
    fitting = [part for part in parts if path.startswith(part + '/')]
    return max(fitting, key=len, default=None)


def main():
    parts = allowed_parts()
    faults = []
    for part, allowed in parts.items():
        for file in sorted((ROOT / part).rglob('*.[ch]pp')):
            name = file.relative_to(ROOT).as_posix()
            if part_of(name, parts) != part:
                continue
            text = file.read_text(encoding='utf-8')
            for found in INCLUDE.finditer(text):
                line = text.count('\n', 0, found.start(2)) + 1
                target = part_of(found.group(2), parts)
                if target and target not in allowed:
                    faults.append(f'{name}:{line}: {part} may not use {target}; see its line in CMakeLists.txt')
                if found.group(1) == '<' and not part.startswith('engine/') and not name.endswith('_test.cpp'):
                    library = next((l for start, l in LIBRARIES.items() if found.group(2).startswith(start)), None)
                    if library and library not in OWN_LIBRARIES.get(part, ()):
                        faults.append(f'{name}:{line}: {library} belongs behind an interface of the engine')
    print('\n'.join(faults) or f'{len(parts)} parts keep to their borders')
    return bool(faults)


if __name__ == '__main__':
    sys.exit(main())
