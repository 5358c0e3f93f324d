// Abrir, cambiar, soltar y quitar auditorías de esta compu.

import type { Escritorio } from '../../../../escritorio/tipos.ts';
import { mudar } from '../../../cimientos/carpetas/principal/cuadernos.ts';
import { Falta, NoContesta, puerta, Roto } from '../../../cimientos/carpetas/principal/puerta.ts';
import { identidad, plano } from '../../../cimientos/nube/comun/nombres.ts';
import type { Mudanza } from '../../../cimientos/nucleo/comun/alta.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { mismaRuta, nombreDeCarpeta } from '../../../cimientos/nucleo/comun/nombres.ts';
import type { nucleo } from '../../../cimientos/nucleo/comun/puente.ts';
import type {
  Alta,
  AuditListEntry,
  ListaDeAuditorias,
} from '../../../cimientos/nucleo/comun/registros.ts';
import { anoPedido, enElQueSeVe } from '../../../cimientos/nucleo/principal/ano.ts';
import { type Anotar, aparte, mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { SigueAuditorias } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { Legajos } from '../../../cimientos/sellos/principal/cerrados.ts';
import { misma } from '../../copias/principal/misma.ts';
import { crearLista, porAno } from './lista.ts';
import { juntoA } from './mudanza.ts';

interface Piezas {
  registro: Registro;
  estado: Estado;
  escritorio: Pick<Escritorio, 'elegirCarpeta'>;
  legajos: Legajos;
  siguen: () => readonly SigueAuditorias[];
  /** El asistente de esa auditoría está trabajando. */
  trabaja?: (trabajo: string) => boolean;
  /** Si sus carpetas ya no están donde dice su alta; null si siguen ahí. */
  mudanza?: (trabajo: string, alta: Alta | null) => Promise<Mudanza | null>;
  /** Quiénes llevan el mismo cliente en otra carpeta, por año. */
  laLlevanAparte?: (trabajo: string) => AuditListEntry['aparte'];
  /** La lista cambió. */
  avisarAuditorias?: () => void;
  /** Por qué no se puede guardar en la carpeta de datos, si no se puede. */
  sinDatos?: () => string | null;
  anotar: Anotar;
}

const SIN_ALTA =
  'Esa carpeta no es donde trabaja Varemo una auditoría: le falta su alta. Es la que lleva el nombre de la empresa.';
const esCopiaDe = ({ empresa }: Alta) =>
  `Esa carpeta es una copia de “${empresa}”, que ya está en tu lista. Para seguir en la copia, cierra Varemo, cámbiale el nombre a la carpeta de la otra y vuelve a buscar la copia.`;
const BUSCA = 'Busca la carpeta donde Varemo trabaja esa auditoría';
/** Cada cuánto se ve si ya volvió una que no se encontró: un disco que se conecta no avisa. */
const BUSCA_CADA = 4000;
/** Lo más que el arranque espera a la que estaba abierta. */
const PACIENCIA = 1500;

const SIN_GUARDAR =
  'Esta compu no deja guardar los cambios de esta lista: revisa que tenga espacio en el disco.';

/** No está, o lo que hay no es de una auditoría. */
const noEs = (error: unknown) => error instanceof Falta || error instanceof Roto;

const nombreDe = (carpeta: string) => carpeta.split(/[\\/]/).filter(Boolean).at(-1);

/** Su alta todavía dice que ahí estaba, en alguno de sus años: a otro disco no la siguen las copias de todos. */
async function estabaEn(perdida: string, { ejercicios = {} }: Alta): Promise<boolean> {
  const porAno = Object.values(ejercicios).map(uno => Object.values(uno?.espejos ?? {}));
  const son = porAno.map(copias => copias.length > 0 && juntoA(perdida, copias));
  return (await Promise.all(son)).includes(true);
}

/** La carpeta de una auditoría lleva el nombre de su empresa, y lo conserva aunque la muevan. */
const seLlamaIgual = (perdida: string, hallada: string, alta: Alta): boolean =>
  [nombreDe(hallada), nombreDeCarpeta(alta.identidad), nombreDeCarpeta(alta.empresa)].some(nombre =>
    mismaRuta(nombre, nombreDe(perdida)),
  );

export function crearAuditorias(piezas: Piezas) {
  const { registro, estado, escritorio, siguen, trabaja = () => false, anotar } = piezas;
  const { avisarAuditorias = () => {} } = piezas;
  const { leerRegistro, cambiarRegistro, leerAlta, exigirAlta } = registro;
  const armarLista = crearLista(exigirAlta, piezas.legajos, avisarAuditorias);

  const contar = (paso: (uno: SigueAuditorias) => unknown) => {
    for (const uno of siguen()) void aparte(() => paso(uno), anotar);
  };

  /** Esta auditoría, o ninguna, es la abierta. */
  function ver(trabajo: string | null): void {
    estado.carpeta = trabajo;
    contar(uno => uno.enVista?.(trabajo));
  }

  /** Cuántas veces se ha escogido una: la que tarda en contestar ya no toma el lugar de la que se abrió mientras. */
  let cambios = 0;

  /** En ese año o, sin decir cuál, en el que se veía. */
  function abrirAuditoria(carpeta: string, ejercicio: string | null = null): void {
    cambios++;
    const trabajo = registro.carpetaAlcanzable(carpeta);
    // El que ya se veía no es otro, aunque nadie lo haya escogido: su asistente se quedaría sin página.
    const otroAno = ejercicio !== null && ejercicio !== registro.anoSabido(trabajo);
    cambiarRegistro(({ recientes, ejercicios }) => ({
      actual: trabajo,
      recientes: [trabajo, ...recientes.filter(r => r !== trabajo)],
      ...(ejercicio !== null && { ejercicios: { ...ejercicios, [trabajo]: ejercicio } }),
    }));
    const otra = estado.carpeta !== trabajo || otroAno;
    if (otra) ver(trabajo);
    setImmediate(() => contar(uno => uno.abierta?.(trabajo, otra)));
  }

  /** Queda en la lista, sin quitarle la pantalla a la que se ve. */
  function agregarAuditoria(trabajo: string): void {
    cambiarRegistro(({ recientes }) => ({
      recientes: [trabajo, ...recientes.filter(r => r !== trabajo)],
    }));
    avisarAuditorias();
  }

  function quitarAuditoria(trabajo: string, hoy?: string): void {
    cambiarRegistro(({ actual, recientes }) => ({
      actual: actual === trabajo ? null : actual,
      recientes: recientes.filter(r => r !== trabajo),
    }));
    contar(uno => uno.cerrada?.(trabajo, true, hoy));
    if (estado.carpeta === trabajo) ver(null);
  }

  /** Las que no se encontraron al hacer la lista. */
  let perdidas: string[] = [];
  let vuelven: NodeJS.Timeout | undefined;
  /** Lo que la lista dijo de la carpeta de datos: se quita en cuanto haya lugar. */
  let sinDatos: string | null = null;

  async function buscarPerdidas(): Promise<void> {
    const altas = await Promise.all(perdidas.map(leerAlta));
    if (altas.some(alta => alta !== null) || (sinDatos && !piezas.sinDatos?.())) avisarAuditorias();
  }

  function vigilarPerdidas(auditorias: readonly AuditListEntry[]): void {
    perdidas = auditorias.filter(({ existe }) => !existe).map(({ trabajo }) => trabajo);
    if (perdidas.length > 0 || sinDatos)
      vuelven ??= setInterval(() => void aparte(buscarPerdidas, anotar), BUSCA_CADA).unref();
    else vuelven = void clearInterval(vuelven);
  }

  /** Lo que pasó con la lista al arrancar; vale mientras la aplicación esté abierta. */
  let seDano: string | null = null;

  const listaAuditorias = async (): Promise<ListaDeAuditorias> => {
    const leidas = await armarLista(
      leerRegistro().recientes,
      trabajo => trabajo !== estado.carpeta && trabaja(trabajo),
    );
    const auditorias = leidas.map(una => {
      const aparte = piezas.laLlevanAparte?.(una.trabajo);
      return aparte ? { ...una, aparte } : una;
    });
    sinDatos = piezas.sinDatos?.() ?? null;
    vigilarPerdidas(auditorias);
    const aviso = sinDatos ?? (registro.guardado() ? seDano : SIN_GUARDAR);
    const actual = estado.carpeta;
    // La que la persona quitó ya no se espera.
    const falta = actual === null && esperada?.trabajo === leerRegistro().actual && esperada;
    return {
      auditorias,
      actual,
      ...(falta && { porAbrir: porAbrir(falta, auditorias) }),
      ...(aviso && { aviso }),
    };
  };

  const enVista = async (trabajo: string): Promise<Trabajo> =>
    comoTrabajo(trabajo, await registro.ejercicioEnVista(trabajo));

  /** Como la ve la página. */
  async function paraLaPagina(): Promise<ListaDeAuditorias<Trabajo>> {
    const { actual, auditorias, ...aviso } = await listaAuditorias();
    const abierta = actual === null ? null : await enVista(actual);
    const { ejercicios = {} } = leerRegistro();
    return {
      ...aviso,
      actual: abierta,
      // De la abierta se recuerda el año aunque su carpeta ya no esté: sigue siendo la misma.
      auditorias: auditorias.flatMap(una =>
        abierta !== null && una.trabajo === actual && una.ejercicios.length === 0
          ? porAno(una).map(suya => ({ ...suya, trabajo: abierta }))
          : porAno(una, ejercicios[una.trabajo]),
      ),
    };
  }

  /** La de la última vez, mientras no se pueda abrir. */
  let esperada: { trabajo: string; porque: string } | null = null;
  let busca: NodeJS.Timeout | undefined;

  function porAbrir(
    { trabajo, porque }: NonNullable<typeof esperada>,
    auditorias: readonly AuditListEntry[],
  ): string {
    const suya = auditorias.find(una => una.trabajo === trabajo);
    return `«${suya?.empresa ?? nombreDe(trabajo)}» es la última que tenías abierta. ${porque}`;
  }

  function esperar(a: typeof esperada): void {
    clearInterval(busca);
    esperada = a;
    if (a) busca = setInterval(() => void aparte(abrirLaEsperada, anotar), BUSCA_CADA).unref();
  }

  async function abrirLaEsperada(): Promise<void> {
    const suya = esperada;
    if (suya === null) return;
    const { trabajo } = suya;
    const abre = leerRegistro().actual === trabajo && (await leerAlta(trabajo));
    if (esperada !== suya || (!abre && leerRegistro().actual === trabajo)) return;
    esperar(null);
    // Mientras tanto, la persona pudo abrir otra o quitarla.
    if (estado.carpeta !== null || leerRegistro().actual !== trabajo) return;
    ver(trabajo);
    avisarAuditorias();
  }
  puerta.alCambiar(() => {
    avisarAuditorias();
    void aparte(abrirLaEsperada, anotar);
  });

  /** Al arrancar: la que estaba abierta la última vez. Una que no se pueda abrir se abre sola cuando vuelva. */
  async function retomar(): Promise<void> {
    seDano = registro.cuidar();
    const { actual } = leerRegistro();
    if (actual === null) return ver(null);
    const hay = exigirAlta(actual).then(() => 'abre' as const, mensajeDe);
    const como = (await aLoMas(PACIENCIA, hay)) ?? new NoContesta().message;
    ver(como === 'abre' ? actual : null);
    if (como === 'abre') return;
    esperar({ trabajo: actual, porque: como });
    void hay.then(abrirLaEsperada);
  }

  /** La que ya está en la lista, como está escrita ahí: si no, saldría dos veces, y con dos asistentes. */
  async function comoEnLaLista(elegida: string): Promise<string> {
    const { recientes } = leerRegistro();
    if (recientes.includes(elegida)) return elegida;
    const iguales = await Promise.all(recientes.map(una => misma(una, elegida)));
    return recientes[iguales.indexOf(true)] ?? elegida;
  }

  /**
   * La que ya no se encuentra y es ésta, que se movió. El nombre sólo basta si la persona dijo cuál buscaba (`dicha`) y lleva
   * el año en que se veía: dos pueden llamarse igual. Si escogió otra, la perdida se queda, y vuelve con su disco.
   */
  async function laQueEra(trabajo: string, alta: Alta, dicha?: string) {
    const { recientes, ejercicios = {} } = leerRegistro();
    const seVeia = dicha && ejercicios[dicha];
    const puedeSer = !seVeia || ejerciciosDe(alta).includes(seVeia);
    const son = await Promise.all(
      recientes.map(
        async una =>
          una !== trabajo &&
          ((una === dicha && puedeSer && seLlamaIgual(una, trabajo, alta)) ||
            (await estabaEn(una, alta))) &&
          exigirAlta(una).then(() => false, noEs),
      ),
    );
    return recientes[son.indexOf(true)];
  }

  /**
   * La que ya está en la lista, si ésta es una copia suya, como la que regresó de un respaldo. Con las dos, lo que ve su equipo
   * iría de una a la otra, y lo aprobado después de copiarla dejaría de estarlo a ratos.
   */
  async function deLaQueEsCopia(trabajo: string, alta: Alta): Promise<Alta | undefined> {
    const todas = await registro.auditoriasDeLaCompu();
    if (todas.some(una => una.trabajo === trabajo)) return undefined;
    const suyos = ejerciciosDe(alta);
    return todas.find(
      ({ alta: otra }) =>
        plano(identidad(otra)) === plano(identidad(alta)) &&
        ejerciciosDe(otra).some(uno => suyos.includes(uno)),
    )?.alta;
  }

  const respuestas: Respuestas<typeof nucleo> = {
    async auditoria() {
      const trabajo = estado.carpeta;
      if (trabajo === null) return null;
      const alta = await leerAlta(trabajo);
      // El mismo año con que abre su asistente: si a uno le faltara y al otro no, no abriría sin decir por qué.
      const mudanza = await enElQueSeVe(trabajo, registro, async () =>
        piezas.mudanza?.(trabajo, alta),
      );
      return { trabajo: await enVista(trabajo), alta, ...(mudanza && { mudanza }) };
    },
    auditorias: paraLaPagina,
    carpeta: () => estado.carpeta,

    async cambiarAuditoria(trabajo) {
      const pedida = ++cambios;
      try {
        await exigirAlta(String(trabajo));
      } catch (error) {
        // Se movió mientras estaba en la lista: ahí está con qué buscarla.
        avisarAuditorias();
        return { ok: false, error: mensajeDe(error) };
      }
      // Mientras su carpeta contestaba, la persona pudo quitarla o escoger otra.
      const ok = pedida === cambios && leerRegistro().recientes.includes(trabajo);
      if (ok) abrirAuditoria(trabajo, anoPedido(trabajo));
      return { ok };
    },

    quitarAuditoria(trabajo) {
      quitarAuditoria(trabajo);
      return paraLaPagina();
    },

    async abrirAuditoria(reemplaza) {
      const elegida = await escritorio
        .elegirCarpeta({ titulo: BUSCA, boton: 'Abrir' })
        .catch((error: Error) => error);
      if (elegida instanceof Error) return { error: elegida.message };
      if (elegida === null) return {};
      const trabajo = await comoEnLaLista(registro.carpetaAlcanzable(elegida));
      const alta = await exigirAlta(trabajo).catch((error: Error) => error);
      if (alta instanceof Error) return { error: noEs(alta) ? SIN_ALTA : mensajeDe(alta) };
      const deAntes = await laQueEra(trabajo, alta, reemplaza);
      if (!deAntes) {
        const otra = await deLaQueEsCopia(trabajo, alta);
        if (otra) return { error: esCopiaDe(otra) };
        abrirAuditoria(trabajo);
        return { trabajo: await enVista(trabajo) };
      }
      // Se sigue viendo el año en que se trabajaba.
      const { ejercicios } = leerRegistro();
      const suAno = ejercicios?.[trabajo] ?? ejercicios?.[deAntes];
      quitarAuditoria(deAntes, trabajo);
      abrirAuditoria(trabajo, suAno);
      mudar(deAntes, trabajo);
      return { trabajo: await enVista(trabajo), deAntes };
    },

    soltarAuditoria() {
      const trabajo = estado.carpeta;
      cambiarRegistro(() => ({ actual: null }));
      if (trabajo !== null) contar(uno => uno.cerrada?.(trabajo, false));
      ver(null);
      return true;
    },
  };

  return {
    ver,
    retomar,
    abrirAuditoria,
    agregarAuditoria,
    quitarAuditoria,
    listaAuditorias,
    respuestas,
  };
}

export type Auditorias = ReturnType<typeof crearAuditorias>;
