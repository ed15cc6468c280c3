"""The world outside, on loopback. Each server ends with the story that it is given."""

import functools
import http.server
import threading
import xmlrpc.client
import xmlrpc.server


def _serve(story, server):
    threading.Thread(target=server.serve_forever, daemon=True).start()
    story.addCleanup(server.shutdown)
    return f"http://127.0.0.1:{server.server_address[1]}"


class _QuietFiles(http.server.SimpleHTTPRequestHandler):
    def log_message(self, *_):
        pass


def serve_folder(story, folder):
    """Returns its address, without a closing slash."""
    folder.mkdir(exist_ok=True)
    return _serve(story, http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(_QuietFiles, directory=folder)))


def serve_weblog(story, refusals=0):
    """Returns its address and the list of the posts that it is sent, of which it refuses the first ones."""
    posts = []

    def new_post(blog, user, password, post, publish):
        posts.append(post)
        if len(posts) <= refusals:
            raise xmlrpc.client.Fault(500, "Not now")
        return "1"
    server = xmlrpc.server.SimpleXMLRPCServer(("127.0.0.1", 0), logRequests=False)
    server.register_function(lambda *login: [{"blogid": "7", "blogName": "Dog"}], "blogger.getUsersBlogs")
    server.register_function(lambda *file: {"url": "http://weblog.example/1.jpg"}, "metaWeblog.newMediaObject")
    server.register_function(new_post, "metaWeblog.newPost")
    return _serve(story, server) + "/", posts
