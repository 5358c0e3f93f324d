// Cómo se hablan la aplicación y sus lectores: un encabezado de JSON y, si hay, un cuerpo tal cual.

const MEDIDAS = 8;

export interface Trama {
  encabezado: Record<string, unknown>;
  cuerpo: Buffer;
}

export function empacar(encabezado: object, cuerpo: Uint8Array = Buffer.alloc(0)): Buffer {
  const texto = Buffer.from(JSON.stringify(encabezado));
  const medidas = Buffer.alloc(MEDIDAS);
  medidas.writeUInt32LE(texto.length, 0);
  medidas.writeUInt32LE(cuerpo.length, 4);
  return Buffer.concat([medidas, texto, cuerpo]);
}

/** Junta lo que va llegando; contesta las tramas que ya están completas. */
export function crearDesempacar(): (trozo: Buffer) => Trama[] {
  let trozos: Buffer[] = [];
  let hay = 0;
  let faltan = MEDIDAS;

  return trozo => {
    trozos.push(trozo);
    hay += trozo.length;
    const listas: Trama[] = [];
    // Mientras no esté todo, los trozos no se juntan: uno muy grande llega en miles.
    while (hay >= faltan) {
      const todo = trozos.length === 1 ? trozos[0]! : Buffer.concat(trozos);
      trozos = [todo];
      const cuerpo = MEDIDAS + todo.readUInt32LE(0);
      const fin = cuerpo + todo.readUInt32LE(4);
      faltan = fin;
      if (hay < fin) break;
      listas.push({
        encabezado: JSON.parse(todo.toString('utf8', MEDIDAS, cuerpo)),
        cuerpo: todo.subarray(cuerpo, fin),
      });
      trozos = [todo.subarray(fin)];
      hay -= fin;
      faltan = MEDIDAS;
    }
    return listas;
  };
}
