"""A content server for tests: python3 test_server.py FOLDER serves it, writes its port to
FOLDER/port, and ends with its standard input. While FILE.silent exists it takes requests for FILE
and says nothing."""
import functools
import http.server
import os
import sys
import threading
import time

folder = sys.argv[1]


class Files(http.server.SimpleHTTPRequestHandler):
    def do_GET(self):
        while os.path.exists(folder + self.path + '.silent'):
            time.sleep(0.05)
        super().do_GET()

    def log_message(self, *args):
        pass


server = http.server.ThreadingHTTPServer(('127.0.0.1', 0),
                                         functools.partial(Files, directory=folder))
server.handle_error = lambda *args: None  # whoever asked no longer waits
threading.Thread(target=server.serve_forever, daemon=True).start()
with open(folder + '/port.new', 'w') as file:
    file.write(str(server.server_port))
os.rename(folder + '/port.new', folder + '/port')
sys.stdin.read()
