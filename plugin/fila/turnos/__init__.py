"""La fila de trabajo de esta compu: qué papeles se hacen, cuáles esperan y por qué.

Cada papel es un archivo que dice en qué va, y pasa de un estado a otro cuando ese archivo se cambia
entero por otro. Quien corre tiene además un candado del sistema: si lo matan, se suelta solo, y el
siguiente pase sabe que ese papel se cortó y lo regresa a su lugar.
"""
