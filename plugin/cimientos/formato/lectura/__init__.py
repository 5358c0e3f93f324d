"""Lo que dice un documento, y cómo se ve. Quien lo pide decide qué de eso no le importa; aquí no se calla nada."""
