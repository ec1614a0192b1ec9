#!/usr/bin/env python3
"""Finds includes that cross a border: each part may use only the parts named for it in CMakeLists.txt, and only the
engine may include a library's header, directly or through one of its own (protobuf, JSON, and in the server Asio and
SQLite, are free)."""
import pathlib
import re
import sys

PART = re.compile(r'^part\((\S+?)((?:\s+[^)]*)?)\)', re.M)
INCLUDE = re.compile(r'^[ \t]*#include\s+["<]([^">]+)[">]', re.M)
LIBRARIES = {
    'SDL': 'SDL2', 'AL/': 'OpenAL', 'EGL': 'EGL', 'GLES': 'OpenGL', 'btB': 'Bullet', 'Bullet': 'Bullet',
    'bullet': 'Bullet', 'LinearMath': 'Bullet', 'glm': 'GLM', 'curl': 'curl', 'openssl': 'OpenSSL', 'yaml': 'libyaml',
    'spdlog': 'spdlog', 'stb': 'stb', 'ft2build': 'FreeType', 'freetype': 'FreeType', 'hb': 'HarfBuzz',
    'harfbuzz': 'HarfBuzz', 'vorbis': 'libvorbis', 'tiny_gltf': 'tinygltf', 'sqlite3': 'SQLite', 'asio': 'Asio',
}
OWN_LIBRARIES = {'server': {'SQLite', 'Asio'}}
USES_ALL = ['workshop']


def allowed_parts(root):
    """Part -> all parts that it may include: those it names, and itself."""
    text = re.sub(r'#[^\n]*', '', (root / 'CMakeLists.txt').read_text())
    parts = {}
    for name, rest in PART.findall(text):
        uses = re.search(r'USES\s+([^)]*?)(?:\bLIBS\b|$)', rest, re.S)
        parts[name] = {name, *(uses.group(1).split() if uses else [])}
    return parts | {name: {name, *parts} for name in USES_ALL}


def part_of(path, parts):
    return max((part for part in parts if path.startswith(part + '/')), key=len, default=None)


def includes_of(file):
    """Line and path of each."""
    text = file.read_text(encoding='utf-8')
    return [(text.count('\n', 0, found.start()) + 1, found[1]) for found in INCLUDE.finditer(text)]


def libraries_behind(path, includes, seen=()):
    """The libraries whose headers come with this one. What a header above the engine brings is told at that header."""
    if path not in includes:
        return {library for start, library in LIBRARIES.items() if path.startswith(start)}
    if path in seen or not path.startswith('engine/'):
        return set()
    return {library for _, inner in includes[path] for library in libraries_behind(inner, includes, (*seen, path))}


def faults_in(root):
    parts = allowed_parts(root)
    includes = {file.relative_to(root).as_posix(): includes_of(file)
                for part in parts for file in sorted((root / part).rglob('*.[ch]pp'))}
    for name, included in includes.items():
        part = part_of(name, parts)
        for line, path in included:
            target = part_of(path, parts)
            if target and target not in parts[part]:
                yield f'{name}:{line}: {part} may not use {target}; see its line in CMakeLists.txt'
            if part.startswith('engine/') or name.endswith('_test.cpp'):
                continue
            for library in sorted(libraries_behind(path, includes) - OWN_LIBRARIES.get(part, set())):
                yield f'{name}:{line}: {library} belongs behind an interface of the engine'
    for folder in sorted({part.split('/')[0] for part in parts}):
        if (root / folder).is_dir() and not (root / folder / 'README.md').exists():
            yield f'{folder}: needs a README.md: its purpose, the first file to read, what it may use'


def main():
    faults = list(faults_in(pathlib.Path(__file__).resolve().parent.parent))
    print('\n'.join(faults) or 'all parts keep to their borders')
    return bool(faults)


if __name__ == '__main__':
    sys.exit(main())
