class WD_ORIENT:
    PORTRAIT: int
    LANDSCAPE: int
