import pathlib
import shutil
import subprocess
import tempfile
import unittest

INSTALL = pathlib.Path(__file__).with_name('install.sh')
REAL_PROGRAMS = ('awk', 'bash', 'comm', 'env', 'grep', 'sort')


class Installing(unittest.TestCase):
    def install(self, **programs):
        """The output and exit code of install.sh for a user who has only these programs."""
        with tempfile.TemporaryDirectory() as name:
            folder = pathlib.Path(name)
            for program in REAL_PROGRAMS:
                (folder / program).symlink_to(shutil.which(program))
            for program, script in {'id': 'echo 1000', 'dpkg-query': 'echo git installed',
                                    **programs}.items():
                (folder / program).write_text(f'#!/bin/sh\n{script}\n')
                (folder / program).chmod(0o700)
            done = subprocess.run([INSTALL, 'git', 'cmake', 'g++'], env={'PATH': name}, text=True,
                                  stdout=subprocess.PIPE, stderr=subprocess.STDOUT, check=False)
            return done.stdout, done.returncode

    def test_says_what_root_has_to_run(self):
        for programs in {}, {'sudo': 'exit 1'}:
            output, status = self.install(**programs, **{'apt-get': ''})
            self.assertEqual(status, 1)
            self.assertEqual(len(output.splitlines()), 1, output)
            self.assertIn('root: apt-get update; apt-get install --no-install-recommends cmake g++',
                          output)

    def test_without_apt_get_names_what_is_needed(self):
        output, status = self.install()
        self.assertEqual(status, 0, 'the same may be there from other packages')
        self.assertIn('cmake g++', output)

    def test_a_broken_package_source_stops_only_what_needs_it(self):
        sudo = '[ "$1" = -p ] || "$@"'
        for outcome, expected in ('exit 0', 0), ('echo no such package >&2; exit 100', 1):
            apt_get = f"""case "$*" in
                *update*) echo broken source >&2; exit 100;;
                *install*"cmake g++") {outcome};;
            esac"""
            output, status = self.install(sudo=sudo, **{'apt-get': apt_get})
            self.assertEqual(status, expected, output)
            self.assertIn('broken source', output)
            self.assertEqual('no such package' in output, expected != 0)

    def test_leaves_it_to_the_user_to_remove_packages(self):
        apt_get = """case "$*" in
            *--no-remove*) echo E: Packages need to be removed but remove is disabled. >&2; exit 100;;
        esac"""
        output, status = self.install(sudo='[ "$1" = -p ] || "$@"', **{'apt-get': apt_get})
        self.assertEqual(status, 1, output)
        self.assertIn('root: apt-get install --no-install-recommends cmake g++', output)


if __name__ == '__main__':
    unittest.main()
