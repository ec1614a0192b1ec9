"""A web server for tests: python3 test_server.py FOLDER writes a certificate and its two ports
there, and ends with its standard input."""
import http.server
import os
import ssl
import subprocess
import sys
import threading


class Answers(http.server.BaseHTTPRequestHandler):
    def answer(self, status, body=b'', **headers):
        self.send_response(status)
        for name, value in headers.items():
            self.send_header(name, value)
        self.send_header('Content-Length', str(len(body)))
        self.end_headers()
        self.wfile.write(body)

    def do_GET(self):
        if self.path == '/hello':
            self.answer(200, b'hello')
        elif self.path == '/moved':
            self.answer(302, Location='/hello')
        elif self.path == '/unsafe':
            self.answer(302, Location='http://127.0.0.1:%d/hello' % ports[0])
        elif self.path == '/long':
            self.answer(200, b'.' * 100000)
        elif self.path == '/silent':
            threading.Event().wait(5)
        else:
            self.answer(404, b'nothing here')

    def do_POST(self):
        body = self.rfile.read(int(self.headers['Content-Length']))
        self.answer(200, self.headers['Sign'].encode() + b':' + body)

    def log_message(self, *_):
        pass


folder = sys.argv[1]
certificate, key = os.path.join(folder, 'certificate.pem'), os.path.join(folder, 'key.pem')
subprocess.run(['openssl', 'req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-days', '2',
                '-subj', '/CN=localhost', '-addext', 'subjectAltName=DNS:localhost',
                '-keyout', key, '-out', certificate],
               check=True, stderr=subprocess.DEVNULL)
plain, safe = (http.server.ThreadingHTTPServer(('127.0.0.1', 0), Answers) for _ in range(2))
context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
context.load_cert_chain(certificate, key)
safe.socket = context.wrap_socket(safe.socket, server_side=True)
ports = [server.server_port for server in (plain, safe)]
for server in (plain, safe):
    server.daemon_threads = True
    threading.Thread(target=server.serve_forever, daemon=True).start()
with open(os.path.join(folder, 'ports.new'), 'w', encoding='ascii') as file:
    file.write('%d %d' % tuple(ports))
os.rename(file.name, os.path.join(folder, 'ports'))
sys.stdin.read()
