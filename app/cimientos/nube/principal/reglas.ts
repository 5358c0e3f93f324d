// Las reglas del despacho: llegan en la cuenta, se guardan en esta compu y se escriben en cada una de sus
// auditorías, donde las leen los programas del plugin.
import { join } from 'node:path';
import { leerSano, puerta } from '../../carpetas/principal/puerta.ts';
import { ejerciciosDe } from '../../nucleo/comun/altas.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Alta } from '../../nucleo/comun/registros.ts';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import type { CuentaLeida, Datos } from '../comun/registros.ts';
import type { RegistroDeActualizacion } from './actualizacion.ts';

interface Piezas {
  actualizacion: RegistroDeActualizacion;
  programa: CorrerPrograma;
  anotar: Anotar;
  /** La carpeta de trabajo de la auditoría abierta. */
  abierta: () => string | null;
  /** Las carpetas de trabajo de las auditorías de esta compu cuya alta se puede leer. */
  trabajos: () => readonly string[] | Promise<readonly string[]>;
  /** El día en que una persona cerró el de cada ejercicio. */
  legajosCerrados: (trabajo: string) => Promise<Readonly<Record<string, string>>>;
}

export interface Reglas {
  /** Toma las reglas de una cuenta leída. */
  anotarReglas(r: CuentaLeida): Promise<void>;
  /** Guarda las reglas que contestó la nube, aunque no hayan cambiado, y las pone en las auditorías. */
  guardarReglas(politicas: Datos): Promise<void>;
  /** Las de esta compu ya son otras. */
  alCambiarReglas(f: () => void): void;
  /** Escribe en esa auditoría (o en la abierta) las reglas guardadas, si cambiaron. Nunca falla. */
  ponerReglasEnLaAuditoria(trabajo?: string | null): Promise<void>;
}

const conAlgo = (valor: unknown): valor is Datos =>
  esRegistro(valor) && Object.keys(valor).length > 0;
const textoONada = (valor: unknown) => (typeof valor === 'string' ? valor : null);

const sinVacias = (frases: unknown): Datos =>
  Object.fromEntries(
    Object.entries(esRegistro(frases) ? frases : {}).filter(
      ([, frase]) => typeof frase === 'string' && frase.trim() !== '',
    ),
  );

/** Un grupo de valores con desde cuándo y por quién. */
const conSuOrigen = (p: Datos, que: 'parametros' | 'puntaje'): Datos => ({
  [que]: p[que],
  [`${que}_desde`]: p[`${que}_desde`] ?? null,
  [`${que}_quien`]: p[`${que}_quien`] ?? null,
});
const deParametros = (p: Datos) => (esRegistro(p.parametros) ? conSuOrigen(p, 'parametros') : {});
/** Sin pesos, las pólizas se califican con los de la aplicación. */
const dePuntaje = (p: Datos) => (conAlgo(p.puntaje) ? conSuOrigen(p, 'puntaje') : {});

/** Lo que se guarda en esta compu. */
const copiaDe = (p: Datos): Datos => ({
  aprobar_planeacion: p.aprobar_planeacion === true,
  fijar_version: p.fijar_version === true,
  filtros_polizas: p.filtros_polizas !== false,
  frases: sinVacias(p.frases),
  pasa: textoONada(p.pasa),
  desde: textoONada(p.desde),
  quien: textoONada(p.quien),
  ...deParametros(p),
  ...dePuntaje(p),
});

/** Lo que va en la auditoría: qué versión se deja pasar es cosa de la compu. */
const paraLaAuditoria = (copia: Datos): string => {
  const reglas = {
    aprobar_planeacion: copia.aprobar_planeacion === true,
    fijar_version: copia.fijar_version === true,
    filtros_polizas: copia.filtros_polizas !== false,
    frases: sinVacias(copia.frases),
    ...deParametros(copia),
    ...dePuntaje(copia),
    desde: textoONada(copia.desde),
    quien: textoONada(copia.quien),
    de: 'nube del despacho',
  };
  return `${JSON.stringify(reglas, null, 1)}\n`;
};

/** Los parámetros de unas reglas, para saber si cambiaron. */
function parametrosDe(texto: string | null): string {
  try {
    const reglas = JSON.parse(texto ?? 'null');
    return conAlgo(reglas?.parametros) ? JSON.stringify(deParametros(reglas)) : '';
  } catch {
    // Unas reglas rotas se escriben de nuevo.
    return '';
  }
}

/** Las auditorías cuyas calculadoras todavía no toman los parámetros nuevos, en `actualizacion.json`. */
const POR_PONER = 'predeterminadas_por_poner';
/** Cada cuánto se vuelve a intentar. */
const OTRA_VEZ = 10 * 60_000;

export function crearReglas(piezas: Piezas): Reglas {
  const { actualizacion, programa, anotar, abierta, trabajos } = piezas;
  /** Con el legajo de todos sus años cerrado, ya nada cambia en ella; si ahora no se sabe, tampoco. */
  async function cerrada(trabajo: string): Promise<boolean> {
    const dicho = await Promise.all([
      leerSano(join(trabajo, '_control', 'alta.json')),
      piezas.legajosCerrados(trabajo),
    ]).catch(() => null);
    const anos = ejerciciosDe((dicho?.[0] ?? null) as Alta | null);
    return dicho === null || (anos.length > 0 && anos.every(ano => ano in dicho[1]));
  }
  /** Las que se están escribiendo, por auditoría: nunca dos veces a la vez en la misma. */
  const escribiendo = new Map<string, Promise<void>>();
  const intentadas = new Map<string, number>();

  const porPoner = (): unknown[] => {
    const lista = actualizacion.leer()[POR_PONER];
    return Array.isArray(lista) ? lista : [];
  };
  function apuntar(trabajo: string, falta: boolean) {
    const otras = porPoner().filter(una => una !== trabajo);
    actualizacion.guardar({ [POR_PONER]: falta ? [...otras, trabajo] : otras });
  }

  /** Las calculadoras que ya están puestas en la auditoría toman los parámetros nuevos. */
  async function ponerPredeterminadas(trabajo: string) {
    if (Date.now() - (intentadas.get(trabajo) ?? 0) < OTRA_VEZ) return;
    intentadas.set(trabajo, Date.now());
    const { codigo } = await programa('plantillas_predeterminadas.py', ['.'], { cwd: trabajo });
    if (codigo === 0) apuntar(trabajo, false);
    const como = codigo === 0 ? 'bien' : 'no se pudo';
    anotar(`parámetros del despacho: las predeterminadas, otra vez (${como})`);
  }

  function lasDeHoy(): string | null {
    const copia = actualizacion.leer().reglas;
    return esRegistro(copia) ? paraLaAuditoria(copia) : null;
  }

  const suArchivo = (trabajo: string) => join(trabajo, '_control', 'politicas.json');

  /** Se pregunta con cada cuenta que se lee, y saber si está cerrada cuesta más. */
  const yaLasTiene = async (trabajo: string): Promise<boolean> =>
    !porPoner().includes(trabajo) &&
    (await puerta.leer(suArchivo(trabajo)).catch(() => null)) === lasDeHoy();

  async function escribir(trabajo: string, nuevo: string) {
    const archivo = suArchivo(trabajo);
    const antes = await puerta.leer(archivo);
    if (antes !== nuevo) {
      // Una auditoría que ya no está en su lugar no se vuelve a crear.
      if (!(await puerta.datos(trabajo))) return;
      const cambiaron = parametrosDe(antes) !== parametrosDe(nuevo);
      if (cambiaron && (await puerta.datos(join(trabajo, '_PLANTILLAS PREDETERMINADAS')))) {
        // Antes de escribirlas: después ya no se sabría que cambiaron.
        apuntar(trabajo, true);
        intentadas.delete(trabajo);
      }
      await puerta.escribir(archivo, nuevo);
    }
    if (porPoner().includes(trabajo)) await ponerPredeterminadas(trabajo);
  }

  /** Si cambian mientras se escriben, se escriben otra vez: quien las cambió espera a esta misma vuelta. */
  async function hastaQueSeanLasDeHoy(trabajo: string) {
    try {
      for (let antes: string | null = null; ; ) {
        const nuevo = lasDeHoy();
        if (nuevo === antes || nuevo === null) return;
        await escribir(trabajo, nuevo);
        antes = nuevo;
      }
    } catch {
      // Se intenta otra vez en la siguiente vuelta del panel, o al leer la cuenta.
    } finally {
      escribiendo.delete(trabajo);
    }
  }

  function ponerReglasEnLaAuditoria(trabajo = abierta()): Promise<void> {
    if (!trabajo || lasDeHoy() === null) return Promise.resolve();
    const enCurso = escribiendo.get(trabajo);
    if (enCurso) return enCurso;
    const esta = hastaQueSeanLasDeHoy(trabajo);
    escribiendo.set(trabajo, esta);
    return esta;
  }

  /** La abierta primero; las demás, una tras otra: esta noche también trabajan con ellas. */
  async function ponerEnTodas() {
    await ponerReglasEnLaAuditoria();
    for (const una of await trabajos())
      if (una !== abierta() && !(await yaLasTiene(una)) && !(await cerrada(una)))
        await ponerReglasEnLaAuditoria(una);
  }

  const oyentes: (() => void)[] = [];
  function guardarReglas(politicas: Datos) {
    actualizacion.guardar({ reglas: copiaDe(politicas) });
    for (const f of oyentes) f();
    return ponerEnTodas();
  }

  return {
    ponerReglasEnLaAuditoria,
    guardarReglas,
    alCambiarReglas: f => void oyentes.push(f),
    async anotarReglas(r) {
      const politicas = r.datos?.politicas;
      // Una nube anterior no sabe de reglas: se queda lo que había.
      if (!esRegistro(politicas) || typeof politicas.aprobar_planeacion !== 'boolean') return;
      const iguales =
        JSON.stringify(copiaDe(politicas)) === JSON.stringify(actualizacion.leer().reglas);
      // Aunque sean las de siempre: el disco de alguna pudo no contestar cuando cambiaron.
      await (iguales ? ponerEnTodas() : guardarReglas(politicas));
    },
  };
}
