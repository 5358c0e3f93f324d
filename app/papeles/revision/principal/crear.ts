// Revisar un papel terminado: sus fuentes, lo que tiene abierto y su aprobación, que anota el plugin.
import { basename, join } from 'node:path';
import { espejosDe } from '../../../asistente/sesiones/principal/proceso/modo_trabajo.ts';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { puede } from '../../../cimientos/nube/comun/derechos.ts';
import { ROLES } from '../../../cimientos/nucleo/comun/alta.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import {
  leerNegativa,
  porQueNo,
  ultimoJson,
} from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { abrirDeFuera, adentro } from '../../../cimientos/rutas/principal/dentro.ts';
import type { Firmante, Persona } from '../../../cimientos/sellos/principal/persona.ts';
import { esCorrida } from '../../lista/principal/entregas.ts';
import type { Aprobacion } from '../comun/aprobacion.ts';
import type {
  Aprobado,
  CambioFuera,
  Fuente,
  LoEntregado,
  ParaElAsistente,
  revision,
} from '../comun/puente.ts';

const NADA: LoEntregado = { entrega: null, demas: [], sinAprobar: [], fuentes: [] };
const LARGO_DEL_NOMBRE = 120;
const LARGO_DE_LA_NOTA = 2000;
const CUADRE_MS = 8000;
/** Un archivo que todavía baja de la nube puede no contestar nunca, y mientras nadie anota en la auditoría. */
const LIMITE_MS = 120_000;
const SIN_AUDITORIA = 'Primero elige una auditoría.';
const NO_ESTA = 'Ya no encontré esa fuente en esta compu.';
const LO_APRUEBA = 'Lo aprueba el encargado o el socio de la auditoría.';
const NO_SE_SABE =
  'No se pudo saber si otra compu también lleva esta auditoría: revisa tu internet y vuelve a intentarlo.';
const NO_SE_ANOTO = 'No se pudo anotar en el avance; intenta otra vez.';
const NO_SE_LEYO = 'No se pudo leer lo que tiene abierto este papel; intenta otra vez.';
const YA_NO_ESTA = 'No encontré ese papel en el avance.';
const QUIZA =
  'No se pudo saber si quedó aprobado. Antes de intentarlo otra vez, revisa si sigue en “Para revisar”.';

type Piezas = Pick<Base, 'conocida' | 'programa' | 'registro'> & {
  puerta: Puerta;
  abrir: AbrirDeUna;
  /** Quién es la persona de esta compu, preguntado en ese momento. */
  quienFirma: Firmante['quienFirma'];
  alCambiar: () => void;
  /** Un papel quedó aprobado. */
  alAprobar: (trabajo: string) => void;
  /** Anota lo que lleva abierto cada papel de esa auditoría. */
  anotarTiempo: ((trabajo: string) => Promise<void>) | null;
  /** Lo que suele tomar revisar cada papel en esta compu. */
  normal: string;
};

/** Lo que se le dice al asistente de la nota con que se aprobó. */
const deSuNota = (dicho: Record<string, unknown> | null): ParaElAsistente =>
  dicho?.mensaje ? { mensaje: String(dicho.mensaje), visible: String(dicho.visible) } : {};

export function crearRevision(piezas: Piezas): Respuestas<typeof revision> {
  const {
    conocida,
    abrir,
    alAprobar,
    alCambiar,
    anotarTiempo,
    normal,
    puerta,
    quienFirma,
    registro,
  } = piezas;
  const programa: CorrerPrograma = (nombre, args, opciones) =>
    piezas.programa(nombre, args, { ...opciones, limite: LIMITE_MS });
  /** Las rutas de la última lista de fuentes de cada papel: sólo se abre lo que se listó. */
  const vistas = new Map<string, (string | null)[]>();
  const llave = (trabajo: string, corrida: string) => `${trabajo}|${corrida}`;

  /** La auditoría de la que habla la página, si está en esta compu. */
  const suya = (pedido: { trabajo: string } | undefined) =>
    conocida(pedido?.trabajo) ? pedido!.trabajo : null;

  const leer = (trabajo: string, ...args: [string, ...string[]]) =>
    preguntar(programa, args, trabajo).catch(() => null);

  /** Las copias de las carpetas de esa auditoría. De todos sus años: lo posterior al cierre está en el que sigue. */
  async function copias(trabajo: string): Promise<string[]> {
    const alta = await registro.exigirAlta(trabajo);
    return ejerciciosDe(alta)
      .toReversed()
      .flatMap(ejercicio => [
        ...textos(Object.values(alta.ejercicios?.[ejercicio]?.espejos ?? {})),
        // Un año cerrado que se movió con sus copias sigue nombrando las de antes.
        ...ROLES.map(rol => join(espejosDe(trabajo), ejercicio, rol)),
        // Lo que se bajó del SAT y ya no se usa también se abre.
        join(espejosDe(trabajo), ejercicio, 'sat', 'retirados'),
      ]);
  }

  /** Quien aprueba, o por qué no le toca. Quien hace papeles, sólo si nadie más lleva esa auditoría. */
  async function quienAprueba(trabajo: string): Promise<Persona | { error: string }> {
    const quien = await quienFirma();
    if ('error' in quien) return quien;
    if (puede('aprobar', quien.yo)) return quien;
    const sola = puede('aprobar', quien.yo, ['sola']);
    const error = sola ? await siLaLlevanVarias(trabajo) : LO_APRUEBA;
    return error ? { error } : quien;
  }

  async function siLaLlevanVarias(trabajo: string): Promise<string | null> {
    const dicho = await leer(trabajo, 'equipo.py', 'estado', '--json');
    if (!dicho) return NO_SE_SABE;
    return dicho.activo ? LO_APRUEBA : null;
  }

  /** El programa no contestó: lo que dice el avance es lo que quedó. */
  async function quedo(
    trabajo: string,
    args: readonly string[],
    salida: string,
    vez: string,
  ): Promise<Aprobado> {
    // Salió del alcance con su hoja abierta: ni se aprobó ni hay dónde preguntar.
    const { por } = leerNegativa(salida);
    if (por === 'no_esta_el_papel') return { por, error: YA_NO_ESTA };
    const dicho = await leer(trabajo, 'avance.py', 'aprobacion', ...args, '--json');
    if (!dicho) return { error: [porQueNo(salida, ''), QUIZA].filter(Boolean).join(' ') };
    // Una de antes no es ésta: la de ahora no se hizo, y se dice por qué.
    const falta = dicho.estado === 'listo' && { falta_el_socio: true as const };
    if (dicho.vez === vez) return { ok: true, ...falta, ...deSuNota(dicho) };
    return { por: leerNegativa(salida).por, error: porQueNo(salida, NO_SE_ANOTO) };
  }

  return {
    async fuentesDelPapel(pedido) {
      const trabajo = suya(pedido);
      const corrida = pedido?.corrida;
      if (!trabajo || !esCorrida(corrida)) return NADA;
      const dicho = await leer(trabajo, 'legajo.py', 'fuentes', '--corrida', corrida, '--json');
      if (!dicho) return { ...NADA, sinLeer: true };
      const lista = registros(dicho.fuentes);
      const rutas = lista.map(({ ruta }) =>
        typeof ruta === 'string' ? registro.carpetaAlcanzable(ruta) : null,
      );
      vistas.set(llave(trabajo, corrida), rutas);
      const fuentes = lista.map(
        ({ archivo, de, lugar }, i): Fuente => ({
          archivo: String(archivo ?? ''),
          de: String(de ?? ''),
          lugar: String(lugar ?? ''),
          esta: rutas[i] !== null,
        }),
      );
      return {
        entrega: typeof dicho.entrega === 'string' ? basename(dicho.entrega) : null,
        fuentes,
        demas: textos(dicho.demas),
        sinAprobar: textos(dicho.sin_aprobar),
      };
    },

    async abrirFuenteDelPapel(pedido) {
      const trabajo = suya(pedido);
      const ruta = trabajo && vistas.get(llave(trabajo, String(pedido.corrida)))?.[pedido.i];
      if (!ruta) return { error: NO_ESTA };
      for (const copia of await copias(trabajo)) {
        const verdadera = await adentro(puerta, copia, ruta);
        if (verdadera) return abrirDeFuera(puerta, abrir, verdadera, trabajo);
      }
      return { error: NO_ESTA };
    },

    async pendientesDelPapel(pedido) {
      const trabajo = suya(pedido);
      if (!trabajo) return { error: SIN_AUDITORIA };
      const cual = [`--rubro=${pedido.rubro}`, `--papel=${pedido.papel}`, '--json'];
      const leerAbiertos = () =>
        programa('pendientes.py', ['del_papel', ...cual], { cwd: trabajo });
      const [comoEsta, quien, cuadre, deAntes] = await Promise.all([
        programa('huellas.py', ['antes_de_aprobar', ...cual], { cwd: trabajo }),
        quienAprueba(trabajo),
        // Lo que halle queda como pendiente del papel. Si tarda, sigue solo: sale la próxima vez.
        aLoMas(CUADRE_MS, leer(trabajo, 'cuadre.py', 'revisar', '--pendientes', ...cual)),
        leerAbiertos(),
      ]);
      if (cuadre?.anoto) alCambiar();
      const abiertos = cuadre?.anoto ? await leerAbiertos() : deAntes;
      const [fuera, lista] = [comoEsta, abiertos].map(({ codigo, salida }) =>
        codigo === 0 ? ultimoJson(salida) : null,
      );
      // Sin saberlo se aprobaría con menos abierto de lo que hay.
      if (!Array.isArray(lista) || !esRegistro(fuera)) {
        const { salida } = Array.isArray(lista) ? comoEsta : abiertos;
        return { error: porQueNo(salida, NO_SE_LEYO) };
      }
      return {
        pendientes: lista.filter(esRegistro).map(({ id, titulo, contestado }) => ({
          id: String(id),
          titulo: String(titulo ?? ''),
          contestado: contestado === true,
        })),
        cambio: fuera.estado === 'cambio' ? (fuera as unknown as CambioFuera) : null,
        revisado: textos(fuera.revisado),
        vio: esRegistro(fuera.vio) ? (fuera.vio as Record<string, string>) : {},
        ...('error' in quien
          ? { noPuede: quien.error, quien: null }
          : { noPuede: null, quien: quien.yo.nombre ?? null }),
      };
    },

    async notaDeAprobacion(pedido) {
      const trabajo = suya(pedido);
      const cual = [`--rubro=${pedido.rubro}`, `--nombre=${pedido.papel}`, '--json'];
      return deSuNota(trabajo ? await leer(trabajo, 'avance.py', 'aprobacion', ...cual) : null);
    },

    async aprobarPapel(pedido) {
      const trabajo = suya(pedido);
      if (!trabajo) return { error: SIN_AUDITORIA };
      const quien = enUnRenglon(pedido.quien, LARGO_DEL_NOMBRE);
      const nota = enUnRenglon(pedido.nota, LARGO_DE_LA_NOTA);
      if (!quien) return { error: 'Escribe quién lo revisó.' };
      const [firma] = await Promise.all([
        quienAprueba(trabajo),
        anotarTiempo?.(trabajo).catch(() => {}),
      ]);
      if ('error' in firma) return firma;
      const cual = [`--rubro=${pedido.rubro}`, `--nombre=${pedido.papel}`];
      const aprobacion: Aprobacion = {
        rubro: pedido.rubro,
        nombre: pedido.papel,
        quien,
        nota,
        corrida: String(pedido.corrida),
        vio: pedido.vio,
        vistos: pedido.pendientes,
        sin_abrir: pedido.sinAbrir,
        sin_fuentes: pedido.sinFuentes,
        confirmado: pedido.confirmado,
        de_todos_modos: pedido.deTodosModos,
      };
      const { presentacion: persona, vez } = firma;
      const { codigo, salida } = await programa(
        'avance.py',
        ['aprobar', '--desde=-', `--normal=${normal}`, '--json'],
        { cwd: trabajo, persona, entrada: JSON.stringify(aprobacion) },
      );
      const dicho = codigo === 0 ? ultimoJson(salida) : null;
      const respuesta = esRegistro(dicho)
        ? (dicho as unknown as Aprobado)
        : await quedo(trabajo, cual, salida, vez);
      alCambiar();
      if ('ok' in respuesta) alAprobar(trabajo);
      return respuesta;
    },
  };
}
