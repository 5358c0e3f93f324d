"""Los papeles del ejemplo, un módulo por área. Cada uno es una función que toma el `Caso` y contesta lo que
pide `formato.libro`: sus cifras salen de los libros, nunca tecleadas."""
