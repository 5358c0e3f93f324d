// La empresa de prueba de esta compu y su papel: con él se ve que un papel entra, corre y se entrega.
import { join } from 'node:path';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { EstadoDePrueba, Prueba } from '../comun/estado.ts';

interface Piezas {
  casa: string;
  registro: Pick<Registro, 'auditoriasDeLaCompu' | 'cambiarRegistro' | 'carpetaAlcanzable'>;
  programa: CorrerPrograma;
  /** El que se les da a las sesiones de Claude Code. */
  entorno: () => NodeJS.ProcessEnv;
  /** Lo que cada asistente puede abrir, otra vez: hay una auditoría nueva. */
  ponerAlDia: () => Promise<unknown>;
  avisarAuditorias: () => void;
  abrirAuditoria: (trabajo: string, ejercicio: string | null) => void;
}

const SIN_CREAR = 'No se pudo crear la empresa de prueba.';
const SIN_LANZAR = 'No se pudo lanzar el papel de prueba.';

export interface LoQueVa {
  trabajo: string | null;
  /** Null si no contestó. */
  estado: EstadoDePrueba | null;
  minutos: number | null;
}

export function crearPrueba(piezas: Piezas) {
  const { registro, programa } = piezas;

  const laDePrueba = async () =>
    (await registro.auditoriasDeLaCompu()).find(
      ({ alta }) => alta.prueba === true && !alta.ejemplo,
    );
  const trabajoDePrueba = async () => (await laDePrueba())?.trabajo ?? null;

  async function correr(args: string[], cwd: string | undefined, siFalla: string) {
    const { codigo, salida } = await programa('prueba.py', [...args, '--json'], {
      cwd,
      conEntorno: piezas.entorno(),
    });
    const dicho = ultimoJson(salida);
    if (codigo === 0 && esRegistro(dicho) && dicho.ok === true) return { ok: true, dicho } as const;
    return { error: porQueNo(salida, siFalla) };
  }

  async function crear() {
    const hecho = await correr(
      ['crear', '--base', join(piezas.casa, 'Varemo')],
      undefined,
      SIN_CREAR,
    );
    if (!hecho.ok) return hecho;
    if (typeof hecho.dicho.trabajo !== 'string') return { error: SIN_CREAR };
    const trabajo = registro.carpetaAlcanzable(hecho.dicho.trabajo);
    registro.cambiarRegistro(({ recientes }) => ({
      recientes: [...recientes.filter(una => una !== trabajo), trabajo],
    }));
    piezas.avisarAuditorias();
    await piezas.ponerAlDia();
    return { ok: true, trabajo } as const;
  }

  async function lanzar(): Promise<{ ok?: true; trabajo?: string; error?: string }> {
    const ya = await trabajoDePrueba();
    const empresa = ya === null ? await crear() : { ok: true as const, trabajo: ya };
    if (!empresa.ok) return empresa;
    const hecho = await correr(['lanzar'], empresa.trabajo, SIN_LANZAR);
    return hecho.ok ? empresa : hecho;
  }

  let lanzando: ReturnType<typeof lanzar> | null = null;

  return {
    async ver(): Promise<LoQueVa> {
      const trabajo = await trabajoDePrueba();
      if (trabajo === null) return { trabajo, estado: null, minutos: null };
      const { salida } = await programa('prueba.py', ['ver', '--json'], { cwd: trabajo });
      const dicho = ultimoJson(salida);
      const { estado, minutos } = esRegistro(dicho) ? dicho : {};
      return {
        trabajo,
        estado: typeof estado === 'string' ? (estado as EstadoDePrueba) : null,
        minutos: typeof minutos === 'number' ? minutos : null,
      };
    },
    /** Por qué sigue en la fila; null si arranca en un momento. */
    async porQueEspera(trabajo: string): Promise<Prueba['espera']> {
      const dicho = ultimoJson((await programa('fila.py', ['ver', '--json'])).salida);
      const esperan = esRegistro(dicho) && Array.isArray(dicho.esperan) ? dicho.esperan : [];
      const suya = esperan.find(
        una =>
          registro.carpetaAlcanzable(una?.trabajo) === trabajo &&
          typeof una.razon === 'string' &&
          !/en un momento/.test(una.razon),
      );
      if (!suya) return null;
      const { razon, llave } = suya;
      return { razon, llave: /memoria/i.test(razon) && typeof llave === 'string' ? llave : null };
    },
    /** Dos clics seguidos son la misma prueba. */
    lanzar() {
      lanzando ??= lanzar().finally(() => {
        lanzando = null;
      });
      return lanzando;
    },
    async abrir(): Promise<Trabajo | null> {
      const suya = await laDePrueba();
      if (!suya) return null;
      // El papel está en el año con que se armó, aunque después se le haya empezado otro.
      const [ejercicio = null] = ejerciciosDe(suya.alta);
      piezas.abrirAuditoria(suya.trabajo, ejercicio);
      return comoTrabajo(suya.trabajo, ejercicio);
    },
  };
}
