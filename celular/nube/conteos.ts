// Lo que se cuenta, camino a la compu que lleva la auditoría. También mientras espera aquí está cifrado: con él va qué es y
// cuánto, para que la persona lo reconozca si no sale.
import {
  type Conteo,
  cualCuenta,
  type Lista,
  type Vista,
  type YaContado,
} from '../copia/registros.ts';
import { abrirPieza, alAzar, cifrarPieza, enLetra } from './cifrado.ts';
import { type Emparejado, leer, type PorMandar, poner, quitar, todos } from './guardado.ts';
import { CONTEOS } from './hablar.ts';

type DeQuien = Pick<Emparejado, 'llaves' | 'yo'>;

const encabezadoDe = ({ yo }: DeQuien, { compu, empresa, id }: Record<string, unknown>) =>
  ({ t: 'conteo', e: yo.epoca, a: String(empresa), c: String(compu), d: String(id) }) as const;

async function armado(
  de: DeQuien,
  a: { id: string; empresa: string; compu: string },
  conteo: string,
  dice: string,
) {
  const encabezado = encabezadoDe(de, a);
  const [pieza, rotulo] = await Promise.all(
    [conteo, dice].map(uno => cifrarPieza(de.llaves.conteo, encabezado, uno)),
  );
  return { cuerpo: { ...a, epoca: de.yo.epoca, pieza }, dice: rotulo! };
}

async function abierto(de: DeQuien, { cuerpo }: PorMandar, pieza: unknown): Promise<string> {
  const encabezado = encabezadoDe(de, cuerpo);
  return enLetra(await abrirPieza(de.llaves.conteo, String(pieza), encabezado));
}

/** El mismo, con otra llave o para otra compu. */
async function otraVez(
  uno: PorMandar,
  { antes, hoy, compu }: { antes: DeQuien; hoy: DeQuien; compu: string },
): Promise<PorMandar> {
  const [conteo, dice] = await Promise.all([
    abierto(antes, uno, uno.cuerpo.pieza),
    uno.dice ? abierto(antes, uno, uno.dice) : '',
  ]);
  const a = { id: uno.id, empresa: String(uno.cuerpo.empresa), compu };
  return { ...uno, ...(await armado(hoy, a, conteo, dice)) };
}

/** Sigue aquí, cifrado, aunque la página se cierre: quien va a la mitad de un almacén no lo cuenta dos veces. */
function crearYaContado({ llaves, yo }: Emparejado) {
  const encabezadoDeLa = (toma: string) => ({ t: 'conteo', e: yo.epoca, d: toma }) as const;
  const lugarDe = (toma: string) => `toma:${toma}`;
  let enTurno: Promise<unknown> = Promise.resolve();

  const nada = (): YaContado => ({ renglones: {}, cosas: 0 });

  /** Falla si ahora no se deja leer: con nada en su lugar, lo contado se olvidaría. */
  async function exigir(toma: string): Promise<YaContado> {
    const sabido = await leer('sabido', lugarDe(toma));
    if (!sabido || !('crudas' in sabido)) return nada();
    try {
      const pieza = String(sabido.crudas[0]?.pieza);
      return JSON.parse(enLetra(await abrirPieza(llaves.conteo, pieza, encabezadoDeLa(toma))));
    } catch {
      // Se dañó, o es de otra llave.
      return nada();
    }
  }

  async function anotar(toma: string, cambiar: (ya: YaContado) => void) {
    const ya = await exigir(toma);
    cambiar(ya);
    const pieza = await cifrarPieza(llaves.conteo, encabezadoDeLa(toma), JSON.stringify(ya));
    await poner('sabido', lugarDe(toma), { crudas: [{ pieza }] });
  }

  /** Uno tras otro: dos renglones que salen juntos no se borran. Lo contado ya quedó aunque esto no se pueda. */
  function enOrden(toma: string, cambiar: (ya: YaContado) => void): Promise<unknown> {
    enTurno = enTurno.then(() => anotar(toma, cambiar)).catch(() => {});
    return enTurno;
  }

  return {
    yaContado: (toma: string) => exigir(toma).catch(nada),
    recordar: (conteo: Conteo, dice: string) =>
      enOrden(conteo.toma, ya => {
        const { caja, contado = '', renglon } = conteo;
        if (caja) ya.caja = dice;
        else if (renglon === undefined) ya.cosas += 1;
        else ya.renglones[renglon] = contado;
        delete ya.escrito?.[cualCuenta(conteo)];
      }),
    /** La nube no lo aceptó, y quien contó ya lo sabe. */
    olvidar: (conteo: Conteo) =>
      enOrden(conteo.toma, ya => {
        if (conteo.caja) delete ya.caja;
        else if (conteo.renglon === undefined) ya.cosas -= 1;
        else delete ya.renglones[conteo.renglon];
      }),
    escribir: (toma: string, cual: string, campos: readonly string[]) =>
      enOrden(toma, ya => {
        const { [cual]: _, ...demas } = ya.escrito ?? {};
        const hay = campos.some(uno => uno.trim());
        ya.escrito = hay ? { ...demas, [cual]: [...campos] } : demas;
      }),
  };
}

export const crearConteos = (de: Emparejado, laUltima: () => Promise<Lista | null>) => ({
  ...crearYaContado(de),
  /** `dice`: qué es y cuánto, en palabras. */
  async nuevo({ compu, empresa }: Vista, conteo: Conteo, dice: string): Promise<PorMandar> {
    const id = alAzar();
    const suyo = await armado(de, { id, empresa, compu }, JSON.stringify(conteo), dice);
    return { id, ruta: CONTEOS, cuando: conteo.cuando, ...suyo };
  },
  queDice: async (uno: PorMandar): Promise<string> =>
    uno.dice ? abierto(de, uno, uno.dice).catch(() => '') : '',
  /** Si otra compu lleva ahora esa auditoría, sale para ella. */
  async aQuienLaLleva(uno: PorMandar): Promise<PorMandar> {
    const { compu, empresa } = uno.cuerpo;
    if (uno.ruta !== CONTEOS) return uno;
    // La compu a la que se le quitó el acceso ya no la lleva, aunque su copia se siga leyendo; cada año tiene la suya.
    const suyas = ((await laUltima())?.vistas ?? []).filter(
      una => una.empresa === empresa && !una.quitada,
    );
    const [otra, ...mas] = new Set(suyas.map(una => una.compu));
    if (!otra || mas.length > 0 || otra === compu) return uno;
    // El que se dañó se queda como está: no detiene a los demás.
    return otraVez(uno, { antes: de, hoy: de, compu: otra }).catch(() => uno);
  },
});

/** Lo que esta persona contó antes de que cambiara la llave: con la de hoy, sale como lo demás. */
export async function retomarConteos(hoy: Emparejado): Promise<void> {
  const { id } = hoy.yo.persona;
  const antes = await leer('emparejado', id);
  if (!antes) return;
  for (const uno of await todos('porMandar')) {
    if (uno.de !== id) continue;
    const compu = String(uno.cuerpo.compu);
    const otra = await otraVez(uno, { antes, hoy, compu }).catch(() => null);
    // El que se dañó no detiene a los demás.
    if (!otra) continue;
    const { de: _, error: __, ...suyo } = otra;
    await poner('porMandar', uno.id, suyo);
  }
  await quitar('emparejado', id);
}
