"""La auditoría de ejemplo: una empresa inventada, con sus libros, sus documentos y sus papeles.

Todo sale de `libros.py`: quien cambie una cifra ahí la cambia en los documentos y en los papeles.
"""
