"""Cómo se hace un papel: su encargo, el asistente que lo escribe y lo que entrega."""
