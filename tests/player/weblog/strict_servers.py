"""Weblog servers that take nothing but a flawless request. Prints their address.

/LOGIN/rpc and /LOGIN/atom, where LOGIN is what the server wants: "open", "basic" (at once),
"challenge" (basic, after asking for it) or "wsse". /taken lists what was posted, /headers all
headers that came.
"""

import base64
import datetime
import hashlib
import http.server
import re
import xml.etree.ElementTree as ElementTree
import xmlrpc.client
import xmlrpc.server

USER, PASSWORD = "ミカ", "p<a&ss wörd" + "!" * 200
ATOM = "{http://purl.org/atom/ns#}"
taken, headers_seen, nonces = [], [], set()


def demand(is_sound, complaint):
    if not is_sound:
        raise ValueError(complaint)


def check_login(user, password, blog="7"):
    if (user, password, blog) != (USER, PASSWORD, "7"):
        raise xmlrpc.client.Fault(403, f"No {user} with {password} here")


def get_users_blogs(key, user, password):
    check_login(user, password)
    taken.append(f"list {key}")
    return [{"blogid": "3", "blogName": "Other", "url": ""}, {"blogName": '犬の "日記"', "blogid": 7}]


def blogger_post(key, blog, user, password, body, publish):
    check_login(user, password, blog)
    taken.append(f"blogger {publish!r} {body}")
    return 1


def metaweblog_post(blog, user, password, post, publish):
    check_login(user, password, blog)
    demand(list(post) == ["title", "description", "dateCreated"], "members")
    taken.append(f"post {post['title']} {post['dateCreated'].isoformat()} {publish!r} {post['description']}")
    return "1"


def media_object(blog, user, password, file):
    check_login(user, password, blog)
    demand(list(file) == ["name", "type", "bits"], "members")
    taken.append(f"file {file['name']} {file['type']} {file['bits'].hex()}")
    return {"file": "x", "url": "http://pictures/1?a&b"}


rpc = xmlrpc.server.SimpleXMLRPCDispatcher(use_builtin_types=True)
for name, method in [("blogger.getUsersBlogs", get_users_blogs), ("blogger.newPost", blogger_post),
                     ("metaWeblog.newPost", metaweblog_post), ("metaWeblog.newMediaObject", media_object)]:
    rpc.register_function(method, name)


def is_now(text):
    then = datetime.datetime.strptime(text, "%Y-%m-%dT%H:%M:%SZ").replace(tzinfo=datetime.timezone.utc)
    return abs(datetime.datetime.now(datetime.timezone.utc) - then).total_seconds() < 300


def atom_entry(data, is_upload):
    entry = ElementTree.fromstring(data)
    demand([entry.tag] + [child.tag for child in entry] ==
           [ATOM + name for name in ("entry", "title", "generator", "issued", "content")], "elements")
    title, generator, issued, content = entry
    demand(title.attrib == {"mode": "escaped", "type": "text/plain"}, "title")
    demand(generator.text == "Quillon/2.0", "generator")
    if is_upload:
        demand(content.get("mode") == "base64" and is_now(issued.text), "upload")
        taken.append(f"file {title.text} {content.get('type')} {base64.b64decode(content.text).hex()}")
        return ('<entry xmlns="http://purl.org/atom/ns#"><link rel="alternate" href="http://page"/>'
                '<link rel="service.upload" href="http://pictures/1?a&amp;b"/></entry>')
    demand(content.attrib == {"mode": "escaped", "type": "text/html"}, "content")
    taken.append(f"post {title.text} {issued.text} True {content.text}")
    return ""


def atom_feed(address):
    return f"""<a:feed xmlns:a="http://purl.org/atom/ns#" xmlns="http://elsewhere">
      <link rel="service.post" title="Foreign" href="x"/>
      <a:link rel="alternate" title="Only to read" href="x"/>
      <a:link rel="service.upload" title="Other" href="x"/>
      <a:link rel="service.upload" title='犬の "日記"' href="{address}/upload"/>
      <a:link rel="service.post" title='犬の "日記"' href="{address}/post"/></a:feed>"""


def has_basic_login(headers):
    scheme, _, token = headers.get("Authorization", "").partition(" ")
    return scheme.lower() == "basic" and base64.b64decode(token).decode() == f"{USER}:{PASSWORD}"


def has_wsse_login(headers):
    token = re.fullmatch('UsernameToken Username="(.*)", PasswordDigest="(.{28})", Created="(.{20})", Nonce="(.{28})"',
                         headers.get("X-WSSE", "").encode("latin-1").decode())
    if not token or headers["Authorization"] != 'WSSE profile="UsernameToken"' or token[4] in nonces:
        return False
    nonces.add(token[4])
    digest = hashlib.sha1(base64.b64decode(token[4]) + (token[3] + PASSWORD).encode()).digest()
    return token[1] == USER and is_now(token[3]) and base64.b64decode(token[2]) == digest


class Handler(http.server.BaseHTTPRequestHandler):
    def answer(self, status, body="", **headers):
        body = body.encode() if isinstance(body, str) else body
        self.send_response(status)
        for name, value in {**headers, "Content_Length": len(body)}.items():
            self.send_header(name.replace("_", "-"), value)
        self.end_headers()
        self.wfile.write(body)

    def do_GET(self):
        if self.path in ("/taken", "/headers"):
            lines = taken if self.path == "/taken" else headers_seen
            self.answer(200, "\n".join(lines))
            return lines.clear()
        data = self.rfile.read(int(self.headers.get("Content-Length", 0)))
        headers_seen.append(str(self.headers))
        _, login, service, *operation = self.path.split("/")
        if login == "challenge" and not has_basic_login(self.headers):
            return self.answer(401, WWW_Authenticate='Basic realm="weblog"')
        if not {"basic": has_basic_login, "wsse": has_wsse_login}.get(login, bool)(self.headers):
            return self.answer(403)
        try:
            demand(self.headers["User-Agent"] == "Quillon/2.0", "agent")
            if service == "rpc":
                demand(self.headers["Content-Type"] == "text/xml", "type")
                self.answer(200, rpc._marshaled_dispatch(data))
            elif self.command == "GET":
                self.answer(200, atom_feed(f"http://{self.headers['Host']}{self.path}"))
            else:
                demand(self.headers["Content-Type"] == "application/atom+xml", "type")
                self.answer(201, atom_entry(data, operation == ["upload"]))
        except ValueError as error:
            self.answer(400, str(error))

    do_POST = do_GET

    def log_message(self, *_):
        pass


server = http.server.HTTPServer(("127.0.0.1", 0), Handler)
print("http://%s:%d" % server.server_address, flush=True)
server.serve_forever()
