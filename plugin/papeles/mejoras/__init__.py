"""Lo que alguien le cambió a un papel ya terminado, y cómo se deshace."""
