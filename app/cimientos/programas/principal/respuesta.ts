// La respuesta de un programa: el último renglón que empieza con "[" o "{".

/** Ya leída, o null si no hay o viene cortada. Los renglones de antes no cuentan: son su avance. */
export function ultimoJson(salida: string): unknown {
  const renglon = salida
    .trim()
    .split('\n')
    .findLast(uno => uno.startsWith('[') || uno.startsWith('{'));
  try {
    return renglon === undefined ? null : JSON.parse(renglon);
  } catch {
    return null;
  }
}
