// Lo que se dejó para pedirle después al asistente de una auditoría. Lo de la que se ve lo manda la
// página; lo de las demás, la vuelta de cada minuto.
import { join } from 'node:path';
import type { Encargos } from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enElAno, yaCerro } from '../../../cimientos/nucleo/principal/ano.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { avanceDe } from '../../../cimientos/panel/principal/avance.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Vive } from '../../../cimientos/programas/principal/vive.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { horaDoce } from '../../../cimientos/texto/comun/hora.ts';
import { marcaProgramado, mensajeProgramado } from '../comun/programados/palabras.ts';
import {
  type EstadoTras,
  estadoDeCorrida,
  type Programado,
  paraElPanel,
  programadoDe,
  type ScheduledRequestView,
} from '../comun/programados/registro.ts';
import type { fila } from '../comun/puente.ts';
import type { CarpetaFila } from './carpeta.ts';

/** Cuántas veces se sigue a una corrida que se cortó y continuó en otra. */
const SEGUIDAS = 8;
const ID = /^(?!\.+$)[\w.-]+$/;
const PEDIDO = /^[\w-]{1,80}$/;

interface Piezas {
  ahora: () => number;
  /** Lo que los asistentes todavía no acaban. */
  encargos: () => Pick<Encargos, 'anotar' | 'asentar' | 'sePidio'>;
  programa: CorrerPrograma;
  /** Las auditorías que esta compu conoce. */
  conocidas: () => readonly string[];
  /** La auditoría en pantalla: de ella, en el año que se ve, se encarga la página. */
  abierta: () => string | null;
  /** Null si lleva uno solo. */
  ejercicioEnVista: (trabajo: string) => Promise<string | null>;
  /** Se lo dice al asistente de esa auditoría, abriéndolo si hace falta; contesta si lo tomó. */
  decirle: (
    trabajo: string,
    mensaje: { texto: string; visible: string; nota?: string },
  ) => Promise<boolean>;
  /** Su carpeta del cliente sigue llegando: se le pide cuando esté completa. */
  copiaInicialDe: (trabajo: string) => Promise<unknown>;
  /** A la persona le quitaron el acceso a su despacho: nada se le trabaja hasta que vuelva. */
  sinAcceso: () => boolean;
  anotar: (renglon: string) => void;
  carpeta: Pick<CarpetaFila, 'leerProgramados'>;
  linux: Pick<Linux, 'activo' | 'aWindows'>;
  vive: Vive;
}

export function crearProgramados(piezas: Piezas) {
  const { carpeta, linux, vive, ahora } = piezas;
  /** Los que ya se mandaron. Aunque su archivo siga ahí, ninguno se manda dos veces. */
  const mandados = new Set<string>();
  /** El que se está mandando: abrir su asistente tarda, y la persona puede entrar mientras a esa auditoría. */
  let enCamino: string | null = null;
  /** Si todo se apagó antes de quitarlo de la lista, ahí sigue: se le pediría dos veces. */
  const yaSeMando = async (id: string) => mandados.has(id) || (await piezas.encargos().sePidio(id));

  /** El plugin escribe las carpetas como las ve Linux. */
  const mismaCarpeta = (delPlugin: string, trabajo: string): boolean =>
    delPlugin === trabajo || (linux.activo() && linux.aWindows(delPlugin) === trabajo);

  /** El primero que toca va primero. */
  async function leerProgramados(): Promise<Programado[]> {
    const todos = (await carpeta.leerProgramados()).map(programadoDe);
    return todos.filter(uno => uno !== null).sort((a, b) => (a.cuando ?? 0) - (b.cuando ?? 0));
  }

  async function estadoTras(tras: string, trabajo: string): Promise<EstadoTras> {
    let id = tras;
    for (let vez = 0; vez < SEGUIDAS && ID.test(id); vez++) {
      const ruta = join(trabajo, '_control', 'corridas', id, 'estado.json');
      const corrida = await puerta.leerJson(ruta);
      if (!esRegistro(corrida)) return 'detuvo';
      const { siguio_en, estado, pid } = corrida;
      const murio = estado === 'corriendo' && typeof pid === 'number' && !vive(pid);
      const como = murio ? 'detuvo' : estadoDeCorrida(estado);
      const otra = siguio_en || (como === 'detuvo' && (await sePidioOtraVez(trabajo, id, corrida)));
      if (typeof otra !== 'string' || !otra) return como;
      id = otra;
    }
    return 'detuvo';
  }

  /** La corrida con que se hace ahora ese papel, si se pidió después de que ésa se detuvo. */
  async function sePidioOtraVez(
    trabajo: string,
    id: string,
    { ejercicio, rubro, papel }: Record<string, unknown>,
  ) {
    const avance = await avanceDe(trabajo, String(ejercicio));
    const cual = llavePapel(rubro, String(papel));
    // Su nombre es su hora.
    return avance?.papeles.find(
      uno => llavePapel(uno.rubro, uno.nombre) === cual && (uno.corrida ?? '') > id,
    )?.corrida;
  }

  const comoSeVe = async (uno: Programado, trabajo: string): Promise<ScheduledRequestView> =>
    paraElPanel(uno, uno.tras ? await estadoTras(uno.tras, trabajo) : null, ahora());

  /** Sale de la lista; contesta si el programa de la fila lo pudo quitar. */
  async function sacar(id: string, accion: 'enviado' | 'quitar'): Promise<boolean> {
    const yaEstaba = await yaSeMando(id);
    if (accion === 'enviado') mandados.add(id);
    if (accion === 'enviado' && !yaEstaba) {
      const suyo = (await leerProgramados()).find(uno => uno.id === id);
      const trabajo = suyo && deCual(suyo);
      if (trabajo) {
        const { ejercicio, de } = suyo;
        const { texto } = mensajeDe(await comoSeVe(suyo, trabajo)) ?? {};
        await piezas.encargos().anotar({ id, trabajo, ejercicio, texto, suyo: de === null });
        // El que la persona adelantó se dice cuando él ya acabó.
        await piezas.encargos().asentar();
      }
    }
    const { salida } = await piezas.programa('fila.py', [
      'programado',
      '--id',
      id,
      `--${accion}`,
      '--json',
    ]);
    const contesto = ultimoJson(salida);
    const ok = esRegistro(contesto) && contesto.ok === true;
    if (ok) mandados.delete(id);
    return ok;
  }

  const esDelAno = ({ ejercicio }: Programado, visto: string | null) =>
    ejercicio === null || visto === null || ejercicio === visto;
  const loMandaLaPagina = async (uno: Programado, trabajo: string) =>
    trabajo === piezas.abierta() && esDelAno(uno, await piezas.ejercicioEnVista(trabajo));

  /** Lo dejó el asistente para un año que mientras cerró su legajo. Lo que pidió una persona sí le llega, y él le contesta. */
  const yaNoSeHace = ({ de, ejercicio }: Programado, trabajo: string) =>
    de === null && enElAno(trabajo, ejercicio, () => yaCerro(trabajo).catch(() => false));

  const deCual = (uno: Programado) =>
    piezas.conocidas().find(una => mismaCarpeta(uno.trabajo, una));

  const mensajeDe = (visto: ScheduledRequestView) => mensajeProgramado(visto, !visto.vencido);

  async function mandar(uno: Programado): Promise<void> {
    const trabajo = deCual(uno);
    if (trabajo && (await yaNoSeHace(uno, trabajo))) return void (await sacar(uno.id, 'quitar'));
    if (!trabajo || (await loMandaLaPagina(uno, trabajo))) return;
    if (await piezas.copiaInicialDe(trabajo)) return;
    const visto = await comoSeVe(uno, trabajo);
    enCamino = uno.id;
    // Mientras se miraba, la persona pudo abrirla: ya le toca a la página.
    if (!visto.vencido || (await loMandaLaPagina(uno, trabajo))) return;
    const mensaje = mensajeDe(visto);
    if (!mensaje || piezas.sinAcceso()) return;
    const dicho = { ...mensaje, nota: marcaProgramado(visto, false) };
    if (!(await enElAno(trabajo, uno.ejercicio, () => piezas.decirle(trabajo, dicho)))) return;
    await sacar(uno.id, 'enviado');
    const para = uno.tras
      ? 'cuando terminara su papel'
      : horaDoce(new Date((uno.cuando ?? 0) * 1000));
    piezas.anotar(
      `programado: se le pidió al asistente de otra auditoría lo que dejó para ${para}`,
    );
  }

  let enCurso: Promise<void> | null = null;
  async function repartir(): Promise<void> {
    for (const uno of await leerProgramados())
      if (await yaSeMando(uno.id)) await sacar(uno.id, 'enviado');
      else
        await mandar(uno)
          .catch(() => {})
          .finally(() => {
            enCamino = null;
          });
  }

  const respuestas: Pick<Respuestas<typeof fila>, 'programado'> = {
    async programado(cual) {
      const { id, accion } = cual ?? {};
      const vale = PEDIDO.test(String(id)) && (accion === 'enviado' || accion === 'quitar');
      return { ok: vale && (await sacar(id, accion)) };
    },
  };

  return {
    mismaCarpeta,
    leerProgramados,
    estadoTras,
    respuestas,
    /** Manda lo que ya toca de las auditorías que no se ven; una vuelta a la vez. */
    revisarProgramados: (): Promise<void> => {
      enCurso ??= repartir().finally(() => {
        enCurso = null;
      });
      return enCurso;
    },
    /** Los de esa auditoría, como se ven en el panel. */
    async programadosDe(
      trabajo: string,
      ejercicio: string | null = null,
    ): Promise<ScheduledRequestView[]> {
      const suyos = (await leerProgramados()).filter(
        uno =>
          uno.id !== enCamino && mismaCarpeta(uno.trabajo, trabajo) && esDelAno(uno, ejercicio),
      );
      const sobran = await Promise.all(
        suyos.map(async uno => (await yaSeMando(uno.id)) || yaNoSeHace(uno, trabajo)),
      );
      return Promise.all(suyos.filter((_, i) => !sobran[i]).map(uno => comoSeVe(uno, trabajo)));
    },
  };
}
