"""Words in pictures. make_skin.py draws every set once for each language."""

LANGUAGE = "default"


def words(english, japanese):
    """The one for the language that is being drawn; also for a size or a place that differs."""
    return japanese if LANGUAGE == "Japan" else english
