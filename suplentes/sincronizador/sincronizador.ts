// Un sincronizador que se porta mal: lleva lo de la carpeta de cada compu a las demás tarde, en cualquier
// orden, a medias, dos veces, con copias en conflicto y con nombres que le cambió el sistema. Con la misma
// semilla hace siempre lo mismo.
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join, parse } from 'node:path';

interface Carpeta {
  casa: string;
  /** La versión de cada archivo que ya tiene entera. */
  tiene: Map<string, number>;
  /** Lo último que él mismo dejó o subió: otra cosa es que alguien la cambió ahí. */
  suyo: Map<string, string>;
  apagada: boolean;
}

const FALLAS = {
  tarde: 0.35,
  a_medias: 0.12,
  vieja: 0.12,
  repetida: 0.08,
  otro_nombre: 0.08,
  regresa: 0.04,
} as const;
export type Falla = keyof typeof FALLAS;

/** Números al azar que se pueden repetir. */
export function azarDe(semilla: number): () => number {
  let estado = semilla >>> 0;
  return () => {
    estado = (estado + 0x6d2b79f5) >>> 0;
    let t = estado;
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}

const huella = (dicho: Buffer) => createHash('sha256').update(dicho).digest('hex');

function leer(ruta: string): Buffer | null {
  try {
    return readFileSync(ruta);
  } catch {
    return null;
  }
}

/** SharePoint le agrega lo suyo a cada archivo de Office que recibe: dice lo mismo, con otros bytes. */
function conPropiedades(nombre: string, dicho: Buffer): Buffer {
  const fin = dicho.length - 22;
  const sinNada = fin > 0 && dicho.readUInt32LE(fin) === 0x06054b50;
  if (!/\.(?:xlsx|docx)$/.test(nombre) || !sinNada) return dicho;
  const suyo = Buffer.from('SharePoint');
  const recibido = Buffer.concat([dicho, suyo]);
  recibido.writeUInt16LE(suyo.length, fin + 20);
  return recibido;
}

/** `sharepoint`: la carpeta está en una de sus bibliotecas. */
export function crearSincronizador(
  casas: readonly string[],
  semilla: number,
  { sharepoint = false } = {},
) {
  const azar = azarDe(semilla);
  const nube = new Map<string, Buffer[]>();
  const paso = new Map<Falla, number>();
  const carpetas = casas.map(
    (casa): Carpeta => ({ casa, tiene: new Map(), suyo: new Map(), apagada: false }),
  );
  const toca = (cual: Falla, fiel: boolean): boolean => {
    if (fiel || azar() >= FALLAS[cual]) return false;
    paso.set(cual, (paso.get(cual) ?? 0) + 1);
    return true;
  };

  function poner(en: Carpeta, nombre: string, dicho: Buffer): void {
    const ruta = join(en.casa, nombre);
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, dicho);
    en.suyo.set(nombre, huella(dicho));
  }
  /** Como los nombra cada servicio: «estado (1).json», «estado-Compu de Ana.json». */
  function conOtroNombre(nombre: string, en: Carpeta): string {
    const { dir, name, ext } = parse(nombre);
    const de = azar() < 0.5 ? ' (1)' : `-Compu ${carpetas.indexOf(en) + 1}`;
    return join(dir, `${name}${de}${ext}`);
  }
  function subir(en: Carpeta, nombre: string, dicho: Buffer): void {
    const versiones = nube.get(nombre) ?? [];
    if (versiones.length > (en.tiene.get(nombre) ?? 0)) {
      // Cambió en los dos lados: lo de aquí queda junto, con otro nombre.
      const copia = conOtroNombre(nombre, en);
      renameSync(join(en.casa, nombre), join(en.casa, copia));
      en.suyo.delete(nombre);
      return;
    }
    const recibido = sharepoint ? conPropiedades(nombre, dicho) : dicho;
    nube.set(nombre, [...versiones, recibido]);
    en.tiene.set(nombre, versiones.length + 1);
    if (recibido === dicho) en.suyo.set(nombre, huella(dicho));
    else poner(en, nombre, recibido);
  }

  function subirLoDe(en: Carpeta, fiel: boolean): void {
    for (const entrada of readdirSync(en.casa, { recursive: true, withFileTypes: true })) {
      if (!entrada.isFile() || entrada.name.endsWith('.tmp')) continue;
      const nombre = join(entrada.parentPath, entrada.name).slice(en.casa.length + 1);
      const dicho = leer(join(en.casa, nombre));
      if (!dicho || en.suyo.get(nombre) === huella(dicho) || toca('tarde', fiel)) continue;
      subir(en, nombre, dicho);
    }
  }

  function bajar(en: Carpeta, nombre: string, versiones: readonly Buffer[], fiel: boolean): void {
    const ultima = versiones.at(-1)!;
    if (toca('tarde', fiel)) return;
    if (toca('a_medias', fiel)) {
      poner(en, nombre, ultima.subarray(0, Math.floor(ultima.length * azar())));
    } else if (toca('vieja', fiel)) {
      poner(en, nombre, versiones[Math.floor(azar() * versiones.length)]!);
    } else if (toca('otro_nombre', fiel)) {
      poner(en, conOtroNombre(nombre, en), ultima);
    } else {
      if (toca('repetida', fiel)) poner(en, conOtroNombre(nombre, en), versiones[0]!);
      poner(en, nombre, ultima);
      en.tiene.set(nombre, versiones.length);
    }
  }

  function bajarA(en: Carpeta, fiel: boolean): void {
    const todos = [...nube].map(uno => ({ uno, turno: azar() }));
    todos.sort((a, b) => a.turno - b.turno);
    for (const { uno } of todos) {
      const [nombre, versiones] = uno;
      const actual = leer(join(en.casa, nombre));
      // Lo que alguien acaba de cambiar ahí sube antes.
      if (actual && en.suyo.has(nombre) && en.suyo.get(nombre) !== huella(actual)) continue;
      if (versiones.length > (en.tiene.get(nombre) ?? 0)) bajar(en, nombre, versiones, fiel);
      else if (versiones.length > 1 && toca('regresa', fiel)) {
        // Le regresa a alguien una versión de antes de su propio archivo.
        poner(en, nombre, versiones.at(-2)!);
        en.tiene.set(nombre, versiones.length - 1);
      }
    }
  }

  return {
    /** Cuántas veces hizo cada cosa. */
    fallas: paso,
    apagar(cual: number, apagada = true): void {
      carpetas[cual]!.apagada = apagada;
    },
    /** Lleva algo de alguien a alguien. */
    paso(): void {
      const en = carpetas[Math.floor(azar() * carpetas.length)]!;
      if (en.apagada) return;
      subirLoDe(en, false);
      bajarA(en, false);
    },
    /** Se pone al corriente: todo llega, entero. */
    alCorriente(): void {
      for (const en of carpetas) subirLoDe(en, true);
      for (const en of carpetas) bajarA(en, true);
    },
  };
}
