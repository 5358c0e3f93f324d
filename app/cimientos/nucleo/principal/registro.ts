// Las auditorías que conoce esta compu (`auditorias.json`) y el alta de cada una, que vive en su
// carpeta de trabajo.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { anteriorDe, Falta, NoContesta, puerta, Roto } from '../../carpetas/principal/puerta.ts';
import type { Linux } from '../../linux/principal/tipos.ts';
import { anoEnVista } from '../comun/altas.ts';
import { esRegistro, textos } from '../comun/formas.ts';
import type { Alta } from '../comun/registros.ts';
import { apartarDanado, escribirEnteroYa, escribirSiSePuede, leerJsonYa } from './archivos.ts';
import { aLoMas } from './plazo.ts';

export interface RegistroDeAuditorias {
  /** La que estaba abierta la última vez. */
  actual: string | null;
  /** Las carpetas de trabajo, la más reciente primero. */
  recientes: string[];
  /** El año que alguien escogió ver en cada una, si no es el último. */
  ejercicios?: Readonly<Record<string, string>>;
}

const esNombre = (valor: unknown) => typeof (valor ?? '') === 'string';

const ALTA = ['_control', 'alta.json'];

/** Lo más que se espera por saber si un alta que ya se conoce cambió. */
const PRONTO = 300;

const RECUPERADA =
  'La lista de auditorías de esta compu se dañó y se recuperó como estaba: si falta alguna, búscala en «Nueva auditoría».';
const PERDIDA =
  'La lista de auditorías de esta compu se dañó. Siguen completas en sus carpetas: búscalas en «Nueva auditoría».';

export type Registro = ReturnType<typeof crearRegistro>;

export function crearRegistro({
  datos,
  linux,
}: {
  datos: string;
  linux: Pick<Linux, 'activo' | 'aLinux' | 'aWindows' | 'deLinux'>;
}) {
  const archivo = join(datos, 'auditorias.json');
  /** Lo mismo, por si aquél se daña: sin la lista, la compu parecería nueva. */
  const copia = join(datos, 'auditorias.copia.json');

  /**
   * En Windows, una carpeta del disco de Linux se alcanza por su ruta de red. Cada carpeta se escribe de una
   * sola manera: con dos, la misma auditoría saldría dos veces.
   */
  const carpetaAlcanzable = <T>(ruta: T): T =>
    linux.activo() ? linux.aWindows(linux.aLinux(ruta)) : ruta;

  /** El registro que no cupo en el disco: vale mientras la aplicación esté abierta. */
  let sinGuardar: RegistroDeAuditorias | null = null;

  const danado = () => existsSync(archivo) && !esRegistro(leerJsonYa(archivo));
  function guardado(): unknown {
    // Se pregunta a cada rato: lo de siempre es leerlo una vez.
    const leido = leerJsonYa(archivo);
    return esRegistro(leido) || !existsSync(archivo) ? leido : leerJsonYa(copia);
  }

  function leerRegistro(): RegistroDeAuditorias {
    const leido = sinGuardar ?? guardado();
    const { actual, recientes, ejercicios, ...otras } = esRegistro(leido) ? leido : {};
    const escogidos = esRegistro(ejercicios) ? Object.entries(ejercicios) : [];
    return {
      ...otras,
      ...(escogidos.length > 0 && {
        ejercicios: Object.fromEntries(
          escogidos.map(([trabajo, uno]) => [carpetaAlcanzable(trabajo), String(uno)]),
        ),
      }),
      actual: typeof actual === 'string' ? carpetaAlcanzable(actual) : null,
      recientes: textos(recientes).map(carpetaAlcanzable),
    };
  }

  function guardarRegistro(registro: RegistroDeAuditorias): void {
    if (danado()) apartarDanado(archivo);
    const texto = JSON.stringify(registro, null, 1);
    escribirEnteroYa(archivo, texto);
    escribirSiSePuede(copia, texto);
  }

  /**
   * Al arrancar: de la lista siempre queda una copia, y de una dañada se sigue con ella. Contesta lo que
   * hay que decirle a la persona, si algo pasó.
   */
  function cuidar(): string | null {
    const leido = guardado();
    if (!danado()) {
      if (esRegistro(leido)) escribirSiSePuede(copia, JSON.stringify(leido, null, 1));
      return null;
    }
    // Sin copia se queda donde está: mientras no se diga otra cosa, no es que no haya ninguna.
    if (!esRegistro(leido)) return PERDIDA;
    try {
      guardarRegistro(leerRegistro());
    } catch {
      // Se lee de la copia igual.
    }
    return RECUPERADA;
  }

  function arreglar(leido: unknown): Alta | null {
    // Un alta sin nombres que se puedan leer está rota, y no detiene la lista de las demás.
    if (!esRegistro(leido) || ![leido.empresa, leido.identidad].every(esNombre)) return null;
    // Un año dañado a mano no se lleva a los demás.
    const anios = Object.entries(leido.ejercicios ?? {});
    const sano: Alta = anios.every(([, anio]) => esRegistro(anio))
      ? leido
      : { ...leido, ejercicios: Object.fromEntries(anios.filter(([, anio]) => esRegistro(anio))) };
    if (!linux.activo()) return sano;
    const alta: Alta = linux.deLinux(sano);
    for (const ejercicio of Object.values(alta.ejercicios ?? {}))
      if (ejercicio?.espejos)
        for (const [rol, ruta] of Object.entries(ejercicio.espejos))
          ejercicio.espejos[rol] = carpetaAlcanzable(ruta);
    return alta;
  }

  /** Una dañada, o que ya no está, es como estaba antes de su último cambio: de ahí sigue también el plugin, que la repone. */
  async function exigirAlta(trabajo: string): Promise<Alta> {
    const ruta = join(trabajo, ...ALTA);
    let porque: Falta | Roto = new Roto();
    const escrita = await puerta.exigirJson(ruta).catch(error => {
      if (!(error instanceof Roto || error instanceof Falta)) throw error;
      porque = error;
    });
    const alta = arreglar(escrita) ?? arreglar(await puerta.leerJson(anteriorDe(ruta)));
    if (!alta) throw porque;
    return alta;
  }

  const leerAlta = (trabajo: string): Promise<Alta | null> => exigirAlta(trabajo).catch(() => null);

  /** Los años de cada alta como estaba la última vez: mientras no cambie, no se lee otra vez. */
  const anios = new Map<string, { huella: string; alta: Alta }>();

  /** El año que se ve de esa auditoría, según lo último que se supo de ella. */
  const anoSabido = (trabajo: string): string | null =>
    anoEnVista(anios.get(trabajo)?.alta ?? null, leerRegistro().ejercicios?.[trabajo]);

  /** El año que se ve de esa auditoría; si su carpeta no contesta, según lo último que se supo. */
  async function ejercicioEnVista(trabajo: string): Promise<string | null> {
    const poner = async () => {
      const datos = await puerta.datos(join(trabajo, ...ALTA));
      const huella = datos ? `${datos.bytes} ${datos.cambio}` : '';
      if (anios.get(trabajo)?.huella === huella) return;
      const alta = await leerAlta(trabajo);
      if (alta) anios.set(trabajo, { huella, alta });
    };
    const alDia = poner().catch(() => {});
    await (anios.has(trabajo) ? aLoMas(PRONTO, alDia) : alDia);
    return anoSabido(trabajo);
  }

  /** Las de esta compu cuya alta se lee. */
  async function auditoriasDeLaCompu(): Promise<{ trabajo: string; alta: Alta }[]> {
    const todas = await Promise.all(
      leerRegistro().recientes.map(async trabajo => ({ trabajo, alta: await leerAlta(trabajo) })),
    );
    return todas.filter((una): una is { trabajo: string; alta: Alta } => una.alta !== null);
  }

  /** Lee, cambia y escribe de un solo paso: dos peticiones no se pisan. */
  function cambiarRegistro(
    cambio: (antes: RegistroDeAuditorias) => Partial<RegistroDeAuditorias>,
  ): void {
    const antes = leerRegistro();
    const nuevo = { ...antes, ...cambio(antes) };
    try {
      guardarRegistro(nuevo);
      sinGuardar = null;
    } catch {
      sinGuardar = nuevo;
    }
  }

  return {
    carpetaAlcanzable,
    leerRegistro,
    cambiarRegistro,
    /** Se puede leer, o todavía no hay: que no traiga ninguna es que de verdad no hay. */
    seLee: (): boolean => sinGuardar !== null || !existsSync(archivo) || esRegistro(guardado()),
    cuidar,
    /** El último cambio está en el disco; si no había cabido, lo intenta otra vez. */
    guardado(): boolean {
      if (sinGuardar) cambiarRegistro(() => ({}));
      return sinGuardar === null;
    },
    /** Lo que dice un alta, si tiene la forma que se espera. */
    arreglar,
    /** El alta de esa carpeta, o null si no es de una auditoría o no se puede leer. */
    leerAlta,
    /** Como `leerAlta`, para quien debe saber por qué no: falla con una `FallaDeCarpeta`. */
    exigirAlta,
    /** Esa carpeta no falta: ya contesta, o sólo tarda, como en una compu ocupada al abrir. */
    sigueAhi: (trabajo: string): Promise<boolean> =>
      exigirAlta(trabajo).then(
        () => true,
        error => error instanceof NoContesta,
      ),
    anoSabido,
    ejercicioEnVista,
    auditoriasDeLaCompu,
    /** Las carpetas de equipo de todas ellas; de la que ahora no contesta, como se supo al último. */
    async carpetasDelEquipo(): Promise<string[]> {
      const leida = async (trabajo: string) =>
        (await leerAlta(trabajo)) ?? anios.get(trabajo)?.alta;
      const altas = await Promise.all(leerRegistro().recientes.map(leida));
      return altas
        .flatMap(alta => Object.values(alta?.ejercicios ?? {}))
        .map(ejercicio => ejercicio?.carpetas?.equipo)
        .filter((ruta): ruta is string => typeof ruta === 'string');
    },
  };
}
