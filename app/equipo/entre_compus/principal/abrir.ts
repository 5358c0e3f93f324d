// Abrir lo que dejó otra compu del equipo: sólo documentos, sólo de adentro del legajo, y del papel que se revisa, la
// copia que ella anunció. La ruta la escribió otra compu, y en esa carpeta escribe cualquiera del equipo.
import { dirname, extname, join, parse } from 'node:path';
import { BAJARLO, type Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { nombreDelLegajo } from '../../../cimientos/nucleo/comun/altas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { ejercicioDe } from '../../../cimientos/nucleo/principal/ano.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Apertura } from '../../../cimientos/rutas/comun/registros.ts';
import { estaAbierto } from '../../../cimientos/rutas/principal/abierto.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { adentro, esDocumento } from '../../../cimientos/rutas/principal/dentro.ts';
import type { DeEsaCompu, entreCompus } from '../comun/puente.ts';
import { compuDe, lista } from '../comun/quien.ts';
import type { DeQuien } from '../comun/registros.ts';
import { programaDeOtra } from '../comun/resumenes.ts';
import type { EquipoDelPanel } from '../comun/visor.ts';

const NO_ES_DOCUMENTO =
  'No se abre desde aquí porque no es un documento: ábrelo en la compu que tiene el papel.';
const SIN_PAPEL = 'No se encontró ese papel en el legajo del equipo.';
const SIN_COPIA =
  'Todavía no está su copia en el legajo del equipo: la deja su compu en cuanto se pone al día.';
const SIN_FUENTE =
  'Su copia todavía no está en el legajo del equipo: se abre en la compu que tiene el papel.';
const SIN_PROGRAMA = 'No se encontró el programa de trabajo de tu equipo.';
const NO_SE_COMPARO = 'No se pudieron comparar.';
const LO_BAJA =
  'OneDrive todavía no lo baja a esta compu: espera un momento y vuelve a intentarlo.';
const LA_BAJA = LO_BAJA.replace(' lo ', ' la ');
const SIN_EQUIPO =
  'La carpeta del equipo no está a la mano en esta compu: revisa que OneDrive esté abierto, o si le cambiaron el nombre o el lugar.';

const todaviaNoLlega = (nombre: string): Apertura => ({
  error: `La versión nueva de “${nombre}” todavía no llega a esta compu. Inténtalo otra vez en un momento.`,
  aviso: {
    titulo: 'Todavía no llega la versión nueva',
    que: `El archivo de “${nombre}” que hay en esta compu no es el de su última versión.`,
    nota: 'Inténtalo otra vez en un momento. No se abre el de antes, para que no revises una versión que ya cambió.',
  },
});
const LLEGA_AL_PAPEL =
  'Lo que alguien le haya corregido ahí llega al papel en cuanto esa compu se ponga al día. Apruébalo después.';
const NO_LLEGA =
  'Lo que se aprueba es como lo dejó: esa compu pone otra copia en cuanto se ponga al día.';
const cambioDespues = (
  nombre: string,
  de: DeQuien | undefined,
  nota: string,
): Apertura['copia'] => ({
  titulo: 'Esta copia cambió después',
  que: `“${nombre}” ya no está como lo dejó ${compuDe(de)}: alguien lo guardó, o ya viene su versión nueva.`,
  nota,
});
const abiertaLaDeAntes = (nombre: string): Apertura => ({
  error: `Tienes abierta la versión de antes de “${nombre}”. Ciérrala y pica “Abrir” otra vez.`,
  aviso: {
    titulo: 'Tienes abierta la versión de antes',
    que: `“${nombre}” cambió y en esta compu sigue abierto su archivo de antes.`,
    nota: 'Ciérralo y pica “Abrir” otra vez: se abre el nuevo.',
  },
});

/** Hay discos que guardan la hora de un archivo de dos en dos segundos. */
const DE_RELOJ = 2000;

interface Piezas {
  puerta: Pick<Puerta, 'datos' | 'huella' | 'listar' | 'lugar'>;
  abrir: AbrirDeUna;
  leerAlta: (trabajo: string) => Promise<Alta | null>;
  equipoDe: (trabajo: string) => EquipoDelPanel | null;
  programa: CorrerPrograma;
}

type Hallado = { ruta: string } | { error: string };
type Abre = Omit<
  Respuestas<typeof entreCompus>,
  'responderEquipo' | 'pasarPregunta' | 'escogerPapel'
>;

export function crearAbrirDeEquipo({ puerta, abrir, leerAlta, equipoDe, programa }: Piezas) {
  /** Con qué contenido se abrió cada copia: sólo ésas cuentan como revisadas. */
  const vistas = new Map<string, string>();

  async function legajo(trabajo: string): Promise<string | null> {
    const alta = await leerAlta(trabajo);
    const ejercicio = ejercicioDe(trabajo, alta);
    const equipo = ejercicio && alta?.ejercicios?.[ejercicio]?.carpetas?.equipo;
    return equipo ? join(equipo, nombreDelLegajo(alta, ejercicio)) : null;
  }

  /** Su ruta de verdad, si es un documento de adentro del legajo que ya llegó a esta compu. */
  async function hallar(
    trabajo: string,
    dicha: string | null | undefined,
    no_esta: string,
    viene = LO_BAJA,
  ): Promise<Hallado> {
    const raiz = dicha ? await legajo(trabajo) : null;
    if (!raiz || !dicha || /^[/\\]|[:\0]/.test(dicha) || dicha.split(/[/\\]/).includes('..'))
      return { error: no_esta };
    if (!esDocumento(dicha)) return { error: NO_ES_DOCUMENTO };
    const datos = await puerta.datos(join(raiz, dicha));
    // Sin la carpeta entera, esperar no lo trae.
    if (!datos) return { error: (await puerta.datos(dirname(raiz))) ? viene : SIN_EQUIPO };
    // Una liga puede llevar a otro lado, o a un programa con nombre de documento.
    const ruta = await adentro(puerta, raiz, dicha);
    if (!ruta) return { error: no_esta };
    return datos.carpeta || !esDocumento(ruta) ? { error: NO_ES_DOCUMENTO } : { ruta };
  }

  const compuDelPapel = (trabajo: string, { compu }: DeEsaCompu) =>
    lista(equipoDe(trabajo)?.espera?.compus).find(una => una.compu === compu);
  const papelDe = (trabajo: string, cual: DeEsaCompu) =>
    lista(compuDelPapel(trabajo, cual)?.papeles).find(papel => papel.id === cual.id);

  /** La copia de la entrega que esa compu anuncia hoy, con su huella; o la de algo que se aprueba con ella. */
  const copiaDe = (papel: ReturnType<typeof papelDe>, anexo?: number) => {
    const { desde = '', lugar, sha256 } = papel?.copia ?? {};
    const sana =
      lugar && lista(papel?.legajo).includes(lugar) && /^[0-9a-f]{64}$/.test(sha256 ?? '');
    if (!sana) return null;
    const suya = { lugar, huellas: [sha256!], desde: Date.parse(desde) };
    if (anexo === undefined) return suya;
    const otra = lista(papel?.anexos)[anexo];
    // Se copia tal cual: su huella es la de lo entregado.
    return otra ? { ...suya, lugar: otra, huellas: Object.values(papel?.entregado ?? {}) } : null;
  };

  const respuestas: Abre = {
    async abrirPapelEquipo({ anexo, ...cual }, trabajo) {
      const papel = papelDe(trabajo, cual);
      if (!papel) return { error: SIN_PAPEL };
      const copia = copiaDe(papel, anexo);
      if (!copia)
        return lista(papel.legajo).length > 0 ? todaviaNoLlega(papel.nombre) : { error: SIN_COPIA };
      const nombre = anexo === undefined ? papel.nombre : parse(copia.lugar).name;
      const hallada = await hallar(trabajo, copia.lugar, SIN_COPIA);
      if ('error' in hallada) return hallada;
      const { ruta } = hallada;
      const [abierta, vista] = [
        await estaAbierto(puerta, ruta).catch(() => false),
        vistas.get(ruta),
      ];
      // Su programa seguiría enseñando lo de antes aunque el archivo ya sea el nuevo.
      if (abierta && vista && !copia.huellas.includes(vista)) return abiertaLaDeAntes(nombre);
      const hoy = await puerta.huella(ruta, BAJARLO).catch(() => '');
      if (!copia.huellas.includes(hoy)) {
        // Una de antes no se abre; la que alguien guardó después es lo que hay mientras su compu siga apagada.
        const guardada = ((await puerta.datos(ruta))?.cambio ?? 0) > copia.desde + DE_RELOJ;
        if (!guardada) return todaviaNoLlega(nombre);
        const dicho: Apertura = await abrir(ruta, trabajo);
        const de = compuDelPapel(trabajo, cual);
        const nota = anexo === undefined ? LLEGA_AL_PAPEL : NO_LLEGA;
        return dicho.error ? dicho : { ...dicho, copia: cambioDespues(nombre, de, nota) };
      }
      const dicho: Apertura = await abrir(ruta, trabajo);
      if (dicho.error) vistas.delete(ruta);
      // La que ya estaba abierta desde su carpeta no se sabe cuál es.
      else if (!abierta || vista) vistas.set(ruta, hoy);
      return dicho;
    },

    async cuantoDifieren({ rubro, papel, uno, otro }, trabajo) {
      const rutas: string[] = [];
      for (const [cual, compu] of Object.entries({ uno, otro })) {
        if (compu === null) continue;
        const deEsa = lista(equipoDe(trabajo)?.espera?.compus).find(una => una.compu === compu);
        const suyo = lista(deEsa?.papeles).find(
          una => llavePapel(una.rubro, una.nombre) === llavePapel(rubro, papel),
        );
        const copia = copiaDe(suyo);
        const hallada = await hallar(trabajo, copia?.lugar, SIN_COPIA);
        if ('error' in hallada) return hallada;
        // Si ya viene la nueva, se comparan cuando llegue.
        const hoy = await puerta.huella(hallada.ruta).catch(() => '');
        if (!copia!.huellas.includes(hoy)) return { error: SIN_COPIA };
        rutas.push(`--${cual}=${hallada.ruta}`);
      }
      const cual = [`--rubro=${rubro}`, `--papel=${papel}`, ...rutas];
      try {
        const orden = ['contra_equipo.py', 'entre_dos', ...cual, '--json'] as const;
        const { cifras, iguales } = await preguntar(programa, orden, trabajo);
        return { cifras: Number(cifras), iguales: iguales === true };
      } catch (falla) {
        return { error: String((falla as Error).cause ?? NO_SE_COMPARO) };
      }
    },

    async abrirFuenteEquipo({ i, ...cual }, trabajo) {
      const fuente = lista(papelDe(trabajo, cual)?.fuentes)[i];
      const hallada = await hallar(trabajo, fuente?.legajo, SIN_FUENTE, LA_BAJA);
      if ('error' in hallada) return hallada;
      const tipo = (nombre = '') => extname(nombre).toLowerCase();
      const otra = tipo(fuente?.archivo) && tipo(fuente?.archivo) !== tipo(hallada.ruta);
      return otra ? { error: NO_ES_DOCUMENTO } : abrir(hallada.ruta, trabajo);
    },

    async abrirHecho({ rubro, papel }, trabajo) {
      const suyo = equipoDe(trabajo)?.papeles[llavePapel(rubro, papel)];
      const hallada = await hallar(trabajo, suyo?.legajo, SIN_PAPEL);
      return 'error' in hallada ? hallada : abrir(hallada.ruta, trabajo);
    },

    async abrirProgramaEquipo(trabajo) {
      const de = equipoDe(trabajo)?.programa;
      const hallada = await hallar(trabajo, de?.libro, SIN_PROGRAMA);
      if ('error' in hallada) return hallada;
      const dicho: Apertura = await abrir(hallada.ruta, trabajo);
      if (dicho.error) return dicho;
      const { titulo, nota } = programaDeOtra(de).aviso;
      return { ...dicho, copia: { titulo, que: '', nota } };
    },
  };

  return {
    respuestas,
    /**
     * Los que otras compus terminaron, con su copia: la que se abrió aquí y es la de hoy. Del que ya se aprobó no se sigue
     * midiendo: su tiempo viajó con la aprobación.
     */
    async porRevisar(trabajo: string) {
      const compus = lista(equipoDe(trabajo)?.espera?.compus);
      const listos = compus.flatMap(({ compu, papeles }) =>
        lista(papeles).flatMap(papel => {
          const yaSeFue = papel.respondida?.estado === 'por_aplicar';
          const seRevisa = papel.estado === 'listo' && papel.corrida && !yaSeFue;
          const copia = seRevisa ? copiaDe(papel) : null;
          return copia ? [{ id: compu, corrida: papel.corrida!, copia }] : [];
        }),
      );
      const raiz = listos.length > 0 && vistas.size > 0 ? await legajo(trabajo) : null;
      if (!raiz) return [];
      const suyos = await Promise.all(
        listos.map(async ({ copia, ...papel }) => {
          const ruta = await adentro(puerta, raiz, copia.lugar);
          const vista = ruta && vistas.get(ruta);
          return vista && copia.huellas.includes(vista) ? [{ ...papel, copias: [ruta] }] : [];
        }),
      );
      return suyos.flat();
    },
  };
}
