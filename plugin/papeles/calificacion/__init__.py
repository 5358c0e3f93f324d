"""Lo que dijo la revisión de un papel recién hecho, y lo que se le corrigió."""
