#!/usr/bin/env python3
"""Finds includes that cross a border: each part may use only the parts named for it in
CMakeLists.txt, and only the engine may include a library's header, directly or through one of its
own (protobuf, JSON, and in the server Asio and SQLite, are free). Test helpers stay out of shipped
code, features reach each other only through their public headers, message IDs are constants, bound
elements are named alike, the folders of layered parts depend only downwards, and a panel or entity
hands no unguarded callback to something that outlives it."""
import pathlib
import re
import sys

PART = re.compile(r'^part\((\S+?)((?:\s+[^)]*)?)\)', re.M)
INCLUDE = re.compile(r'^[ \t]*#include\s+["<]([^">]+)[">]', re.M)
LIBRARIES = {
    'SDL': 'SDL2', 'AL/': 'OpenAL', 'EGL': 'EGL', 'GLES': 'OpenGL', 'btB': 'Bullet',
    'Bullet': 'Bullet', 'bullet': 'Bullet', 'LinearMath': 'Bullet', 'glm': 'GLM', 'curl': 'curl',
    'openssl': 'OpenSSL', 'yaml': 'libyaml', 'stb': 'stb',
    'ft2build': 'FreeType', 'freetype': 'FreeType', 'hb': 'HarfBuzz', 'harfbuzz': 'HarfBuzz',
    'vorbis': 'libvorbis', 'tiny_gltf': 'tinygltf', 'sqlite3': 'SQLite', 'asio': 'Asio',
    'CLI/': 'CLI11',
}
OWN_LIBRARIES = {'server': {'SQLite', 'Asio'}}
USES_ALL = ['workshop']
TEST_CODE = re.compile(r'_test\.cpp$|/testing/|^tests/|^workshop/')
FEATURE = re.compile(r'gameplay/(\w+/\w+)/')
SHARED_FEATURE = 'economy/widgets'
PUBLIC_ROLE = re.compile(r'(Model|Manager|Proxy|System|MessageID)\.hpp$')
SCREEN = re.compile(r'public (framework::)?(PanelBase|PanelModule|UIModuleBase)\b')
CONVENTIONS = {
    re.compile(r'\b(?:Send|(?:Listen|Unlisten)<[^;()]*>)\(\s*"'): 'a message ID must be a constant',
    re.compile(r'\bBound<[^<>]+> \w+_\b'): "a bound element's name has no underscore at its end",
}
# The folders of these parts from the bottom up; '.' holds the files beside them. Each may include
# only its own layer and those before it.
LAYERS = {
    'engine/ui': [{'paint'}, {'text'}, {'elements'}, {'events'}, {'controls'}, {'.'}],
    'vehicle_sim': [{'common'}, {'paths'}, {'wheel'}, {'controller'}, {'ai'}, {'race'},
                    {'authoring'}, {'.'}],
    'framework': [{'.', 'utils', 'constants'}, {'bus'}, {'registry'}, {'net'}, {'cloud'},
                  {'preferences'}, {'sound'}, {'events'}, {'cameras'}, {'effects'}, {'screens'},
                  {'popups'}, {'busy'}, {'tables'}, {'scenes'}, {'launch'}],
    'gameplay': [{'.'}, {'base'}, {'economy'}, {'race'}, {'garage'}, {'account'}, {'daily'},
                 {'social'}, {'menu'}, {'developer'}],
}
VIEW_CLASS = re.compile(
    r'\b(?:class|struct) (\w+)(?: final)? : (?:public )?(?:framework::)?(?:PanelBase|EntityBase)\b')
METHOD = re.compile(r'^\w[^\n;(]*?\b(\w+)::\w+\([^;{]*\{$(.*?)^\}', re.M | re.S)
LONG_LIVED_CALL = re.compile(r'(?:Instance\(\)\.\w+|\bSend)\(')
CAPTURES_THIS = re.compile(r'\[(?:[^\]\[]*, )?this\b')


def allowed_parts(root, keywords=('USES',)):
    """Part -> all parts that it may include: those it names after these keywords, and itself."""
    text = re.sub(r'#[^\n]*', '', (root / 'CMakeLists.txt').read_text())
    parts = {}
    for name, rest in PART.findall(text):
        parts[name] = {name}
        keyword = None
        for word in rest.split():
            if word.isupper():
                keyword = word
            elif keyword in keywords:
                parts[name].add(word)
    return parts | {name: {name, *parts} for name in USES_ALL}


def part_of(path, parts):
    return max((part for part in parts if path.startswith(part + '/')), key=len, default=None)


def includes_of(file):
    """Line and path of each."""
    text = file.read_text(encoding='utf-8')
    return [(text.count('\n', 0, found.start()) + 1, found[1]) for found in INCLUDE.finditer(text)]


def libraries_behind(path, includes, seen=()):
    """The libraries whose headers come with this one.
    What a header above the engine brings is told at that header."""
    if path not in includes:
        return {library for start, library in LIBRARIES.items() if path.startswith(start)}
    if path in seen or not path.startswith('engine/'):
        return set()
    return {library for _, inner in includes[path]
            for library in libraries_behind(inner, includes, (*seen, path))}


def public_feature_headers(root):
    """The headers of models, managers, proxies, systems and message IDs,
    and of the types that these hand out."""
    private = {}
    for file in root.glob('gameplay/*/**/*.hpp'):
        text = re.sub(r'//.*', '', file.read_text(encoding='utf-8'))
        if not SCREEN.search(text):
            private[file.relative_to(root).as_posix()] = text
    public = set()
    found = {name for name in private if PUBLIC_ROLE.search(name)}
    while found:
        public |= found
        mentioned = {word for name in found for word in re.findall(r'\w+', private.pop(name))}
        found = {name for name in private if pathlib.PurePath(name).stem in mentioned}
    return public


def feature_faults(root, includes):
    public = public_feature_headers(root)
    for name, included in includes.items():
        if TEST_CODE.search(name):
            continue
        feature = FEATURE.match(name)
        for line, path in included:
            target = FEATURE.match(path)
            is_foreign = feature and target and target[1] not in {feature[1], SHARED_FEATURE}
            if '/testing/' in path:
                yield f'{name}:{line}: only tests may use {path}'
            elif is_foreign and path not in public:
                yield f'{name}:{line}: {path} is private to its feature; see gameplay/README.md'
        text = (root / name).read_text(encoding='utf-8')
        for pattern, fault in CONVENTIONS.items():
            for found in pattern.finditer(text):
                line = text.count('\n', 0, found.start()) + 1
                yield f'{name}:{line}: {fault}'


def layer_of(path, part):
    """The index of a file's layer in its part; None for a folder that isn't listed."""
    steps = path[len(part) + 1:].split('/')
    folder = steps[0] if len(steps) > 1 else '.'
    return next((index for index, layer in enumerate(LAYERS[part]) if folder in layer), None)


def layer_faults(includes):
    for name, included in includes.items():
        part = part_of(name, LAYERS)
        if not part or TEST_CODE.search(name):
            continue
        layer = layer_of(name, part)
        if layer is None:
            yield f'{name}: its folder needs a place in LAYERS, in tools/check_borders.py'
            continue
        for line, path in included:
            if part_of(path, LAYERS) == part and (layer_of(path, part) or 0) > layer:
                yield (f'{name}:{line}: {path} is in a higher layer; see LAYERS in '
                       'tools/check_borders.py')


def missing_headers(includes, parts):
    """Includes of headers that don't exist, with a hint when they have only moved."""
    for name, included in includes.items():
        for line, path in included:
            if path.endswith('.hpp') and part_of(path, parts) and path not in includes:
                file = '/' + path.split('/')[-1]
                namesakes = [other for other in includes if other.endswith(file)]
                hint = f'; did you mean {namesakes[0]}?' if namesakes else ''
                yield f'{name}:{line}: there is no {path}{hint}'


def unguarded_callbacks(text, views):
    """Offsets of lambdas that capture a view's `this` and go straight to a singleton's method or
    onto the bus."""
    for method in METHOD.finditer(text):
        if method[1] not in views:
            continue
        for call in LONG_LIVED_CALL.finditer(text, *method.span(2)):
            depth = 1
            for at in range(call.end(), method.end()):
                if depth == 1 and CAPTURES_THIS.match(text, at):
                    yield at
                depth += (text[at] in '({') - (text[at] in ')}')
                if depth == 0:
                    break


def callback_faults(root, includes):
    texts = {name: (root / name).read_text(encoding='utf-8') for name in includes
             if name.startswith(('framework/', 'gameplay/')) and not TEST_CODE.search(name)}
    views = {view for text in texts.values() for view in VIEW_CLASS.findall(text)}
    for name, text in texts.items():
        for at in unguarded_callbacks(text, views):
            line = text.count('\n', 0, at) + 1
            yield (f'{name}:{line}: this callback may outlive its panel or entity; wrap it in '
                   'WhileAlive(...)')


def faults_in(root):
    parts = allowed_parts(root)
    parts_for_tests = allowed_parts(root, ('USES', 'TESTS_USE'))
    includes = {file.relative_to(root).as_posix(): includes_of(file)
                for part in parts for file in sorted((root / part).rglob('*.[ch]pp'))}
    for name, included in includes.items():
        part = part_of(name, parts)
        allowed = parts_for_tests[part] if TEST_CODE.search(name) else parts[part]
        for line, path in included:
            target = part_of(path, parts)
            if target and target not in allowed:
                yield f'{name}:{line}: {part} may not use {target}; see its line in CMakeLists.txt'
            if part.startswith('engine/') or name.endswith('_test.cpp'):
                continue
            foreign = libraries_behind(path, includes) - OWN_LIBRARIES.get(part, set())
            for library in sorted(foreign):
                yield f'{name}:{line}: {library} belongs behind an interface of the engine'
    yield from missing_headers(includes, parts)
    yield from layer_faults(includes)
    yield from feature_faults(root, includes)
    yield from callback_faults(root, includes)
    for folder in sorted({part.split('/')[0] for part in parts}):
        if (root / folder).is_dir() and not (root / folder / 'README.md').exists():
            yield (f'{folder}: needs a README.md: its purpose, the first file to read, what it may '
                   'use')


def main():
    faults = list(faults_in(pathlib.Path(__file__).resolve().parent.parent))
    print('\n'.join(faults) or 'all parts keep to their borders')
    return bool(faults)


if __name__ == '__main__':
    sys.exit(main())
