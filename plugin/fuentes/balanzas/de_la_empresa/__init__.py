"""Las balanzas que la empresa le dio al despacho: sus libros de Excel, como los saca cada sistema contable.

Cada pregunta tiene su módulo, y lo que otro sistema diga de otro modo es un renglón de su tabla:

    periodo.py    de qué año y mes habla
    columnas.py   qué es cada columna, por sus títulos
    hoja.py       cuánto dice de cada cuenta
    cuales.py     cuál de las hojas de un libro es la balanza, y cuáles son de esta empresa
    leer.py       dónde están, y la de cada mes
"""
