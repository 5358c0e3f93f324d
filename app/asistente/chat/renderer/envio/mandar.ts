// Por aquí sale todo lo que la persona le dice al asistente, y se lleva la cuenta de lo que pidió en
// este turno: si lo detiene, eso es lo que se le avisa después.

import { almacen } from '../../../../cimientos/piezas/renderer/almacen.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe } from '../../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { EnLaCaja } from '../../../sesiones/comun/eventos.ts';
import type {
  Escrito,
  MensajePorMandar,
  RespuestaDeEnvio,
} from '../../../sesiones/comun/registros.ts';
import type { Tomado } from '../../comun/detenidos.ts';
import * as Detenidos from '../../comun/detenidos.ts';
import { alReiniciar, chat, type Mensaje } from '../estado.ts';
import { deSuAno, vecinosDelChat } from '../vecinos.ts';

const SIN_RESPUESTA = 'No se pudo mandar: intenta otra vez.';
const SIN_SESION = 'El asistente no está conectado. Mándalo otra vez para volver a abrirlo.';

interface Pedido {
  visible: string;
  /** El id con que espera a que acabe el paso. */
  esperar?: string;
  yaDecidido: boolean;
  escrito?: Mensaje;
}

let delTurno: Pedido[] = [];

interface EnCamino extends EnLaCaja {
  /** El id con que va a esperar. */
  de: string | undefined;
  /** Lo escribió la persona. Lo de un botón no es de la caja: si no llega, quien lo manda lo vuelve a intentar. */
  escrito: boolean;
  auditoria: string;
  t: string;
  visita: number;
  envio: Promise<RespuestaDeEnvio>;
  /** Su asistente todavía abre. */
  esperaQueAbra: boolean;
}

const van = new Set<EnCamino>();

/** Cuántas veces se ha cambiado de auditoría: quien va a otra y regresa ya no ve lo que mandó antes. */
let visita = 0;

const lasDe = (auditoria: string) => [...van].filter(uno => uno.auditoria === auditoria);

/** Algo se mandó desde esa auditoría y todavía no se sabe si llegó. */
export const vaAlgo = (auditoria: string): boolean => lasDe(auditoria).length > 0;

const paraLaCaja = (mandados: readonly EnCamino[]): Escrito['cajas'] =>
  mandados
    .filter(uno => uno.escrito)
    .map(({ texto, archivos, de, t }) => ({ texto, archivos, t, ...(de && { de }) }));

/** De eso, lo que regresaría a la caja. */
export const loQueVa = (auditoria: string): Escrito['cajas'] => paraLaCaja(lasDe(auditoria));

/** Sólo lo mandado desde que se entró a la que se ve: lo de antes se guardó al dejarla. */
export const loQueVaDeAqui = (): Escrito['cajas'] =>
  paraLaCaja([...van].filter(uno => uno.visita === visita));

/** Si la persona se va ahora, algo que escribió se queda sin salir. */
export const seQuedaSinSalir = (): boolean =>
  [...van].some(uno => uno.visita === visita && uno.escrito && uno.esperaQueAbra);

const TOPE_DE_ANTES = 20_000;

/** Ya se sabe si llegó lo que se mandó desde ahí antes de irse a otra: lo que no, regresa a la caja. */
export async function seSupoLoDeAntes(auditoria: string): Promise<void> {
  const antes = [...van].filter(uno => uno.auditoria === auditoria && uno.visita !== visita);
  if (antes.length === 0) return;
  const tope = new Promise(listo => setTimeout(listo, TOPE_DE_ANTES));
  await Promise.race([tope, Promise.allSettled(antes.map(uno => uno.envio))]);
}

/** La burbuja de un mensaje así la puso quien lo manda. */
export const yaSeVe = (texto: string): boolean =>
  [...van].some(uno => uno.visita === visita && uno.texto === texto);

let esperarSesion: (() => Promise<string | null>) | null = null;

/** Cómo se espera a que el asistente abra, y por qué no abrió; si su sesión se cerró, escribirle la vuelve a abrir. */
export function alFaltarSesion(f: () => Promise<string | null>): void {
  esperarSesion = f;
}

/** Su sesión se cayó y la aplicación la abrió otra vez. */
export const tomarla = (): void => void esperarSesion?.().catch(() => {});

/** Por la que se recuerda lo que se detuvo: el asistente es el mismo en todos sus años. */
const auditoriaDeAviso = () => (chat.auditoria ? carpetaDe(chat.auditoria) : 'sin-auditoria');

/** Lo último que se pidió aquí se detuvo, y el asistente todavía no lo sabe. */
export const seDetuvoLoUltimo = (): boolean => Detenidos.leer(almacen, auditoriaDeAviso()) !== null;

export interface ComoMandar {
  /** Lo lee al acabar el paso en que va, sin cortarlo. */
  ahora?: boolean;
  visible?: string;
  esperar?: string;
  /** Espera a que acabe el turno, y no sólo el paso. */
  alFinal?: boolean;
  loNuevo?: MensajePorMandar['loNuevo'];
  nota?: string;
  /** Ya quedó anotado, como lo que se contesta en una tarjeta: detener al asistente no lo deshace. */
  yaDecidido?: boolean;
  /** Lo escribió la persona: si Claude no contesta, regresa a la caja. */
  escrito?: Mensaje;
}

async function salir(
  mensaje: MensajePorMandar,
  auditoria: Trabajo | null,
  alAbrir: () => void,
): Promise<RespuestaDeEnvio> {
  const suya = visita;
  const noAbrio = await esperarSesion?.();
  alAbrir();
  // Mientras se abría, la persona pudo irse a otra auditoría, y hasta regresar: lo suyo está en la caja.
  if (auditoria === null || suya !== visita) return false;
  if (noAbrio) return { error: `${noAbrio} Mándalo otra vez para volver a intentarlo.` };
  return varemo.enviar(mensaje, auditoria);
}

export async function mandar(
  texto: string,
  subir: readonly string[] = [],
  {
    ahora = false,
    visible,
    esperar,
    alFinal,
    loNuevo,
    nota,
    yaDecidido = false,
    escrito,
  }: ComoMandar = {},
): Promise<Exclude<RespuestaDeEnvio, false>> {
  const pedido: Pedido = { visible: visible ?? texto, yaDecidido, ...(esperar && { esperar }) };
  delTurno.push(pedido);
  const suya = chat.auditoria;
  const deAviso = auditoriaDeAviso();
  // Lo que espera puede no llegar: el aviso va con lo que de seguro sale.
  const detenido: Tomado | null = esperar ? null : Detenidos.tomar(almacen, deAviso);
  const copia = esperar ? null : vecinosDelChat.notaDeLaCopia?.();
  const mensaje: MensajePorMandar = {
    texto: [detenido?.texto, copia?.texto, texto].filter(Boolean).join('\n\n'),
    adjuntos: [...subir],
    ahora,
    ...(visible !== undefined && { visible }),
    ...(esperar && { esperar }),
    ...(alFinal && { alFinal }),
    ...(loNuevo && { loNuevo }),
    ...(nota && { nota }),
  };
  const t = new Date().toISOString();
  const envio = salir(mensaje, suya, () => {
    este.esperaQueAbra = false;
  });
  const este: EnCamino = {
    auditoria: suya ?? '',
    texto: visible ?? '',
    archivos: [...subir],
    de: esperar,
    escrito: escrito !== undefined,
    t,
    visita,
    envio,
    esperaQueAbra: true,
  };
  van.add(este);
  let respuesta: RespuestaDeEnvio;
  try {
    respuesta = await envio;
    if (respuesta === false) respuesta = { error: SIN_SESION };
  } catch {
    respuesta = { error: SIN_RESPUESTA };
  }
  van.delete(este);
  if (errorDe(respuesta)) {
    delTurno = delTurno.filter(otro => otro !== pedido);
    if (detenido) Detenidos.devolver(almacen, deAviso, detenido);
  } else {
    copia?.dicha();
    if (escrito) pedido.escrito = escrito;
  }
  return respuesta || true;
}

export const errorDe = (respuesta: RespuestaDeEnvio): string | null =>
  typeof respuesta === 'object' && 'error' in respuesta ? respuesta.error : null;

/** El chat ya es de otra auditoría: le llega por detrás al asistente de la suya, si sigue abierto. */
export async function mandarDetras(en: Trabajo, mensaje: MensajePorMandar) {
  const nota = deSuAno(en);
  const dicho = await varemo
    .enviar({ ...mensaje, ...(nota && { nota }) }, en)
    .catch((falla: Error) => ({ error: falla.message }));
  const error = errorDe(dicho);
  return { llego: dicho !== false && error === null, error };
}

/** Un mensaje en espera no llegó: no es algo que el asistente pudiera estar haciendo. */
export function noLlego(esperar: string): void {
  delTurno = delTurno.filter(pedido => pedido.esperar !== esperar);
}

/** Está otra vez en la caja, o sale de nuevo: aunque todavía vaya en camino, ése no le va a llegar. */
export function regresa(esperar: string): void {
  noLlego(esperar);
  for (const uno of van) if (uno.de === esperar) van.delete(uno);
}

/** El asistente ya lo leyó: cuenta como cualquier otro pedido del turno. */
export function siLlego(esperar: string): void {
  for (const pedido of delTurno) if (pedido.esperar === esperar) delete pedido.esperar;
}

/** Lo que se detuvo se le dice al asistente con el siguiente mensaje. Lo que espera es del turno que sigue. */
export function anotarDetenido(): void {
  const textos = delTurno
    .filter(pedido => !pedido.esperar && !pedido.yaDecidido)
    .map(pedido => pedido.visible);
  Detenidos.anotar(almacen, auditoriaDeAviso(), textos);
  if (chat.auditoria) vecinosDelChat.alDetener?.(chat.auditoria);
  delTurno = delTurno.filter(pedido => pedido.esperar);
}

/** Lo que la persona escribió y le llegó al asistente para este turno. */
export const escritoEnElTurno = (): Mensaje[] =>
  delTurno.flatMap(({ esperar, escrito }) => (!esperar && escrito) || []);

/** El turno acabó: quedan los que esperan y los últimos que todavía no lee. */
export function quedanDelTurno(soltados: ReadonlySet<string>, porLeer: number): void {
  const sueltos = delTurno.filter(pedido => !pedido.esperar);
  const siguen = new Set(porLeer > 0 ? sueltos.slice(-porLeer) : []);
  delTurno = delTurno.filter(pedido => pedido.esperar || siguen.has(pedido));
  for (const id of soltados) siLlego(id);
}

export function nadaDelTurno(): void {
  delTurno = [];
}

/** Lo que la persona escribió y no le habían contestado cuando se fue a otra auditoría. */
const alIrse = new Map<string, Pedido[]>();

/** De regreso, y sigue sin respuesta: es como si no se hubiera ido. */
export function retomarTurno(auditoria: string): void {
  delTurno.unshift(...(alIrse.get(auditoria) ?? []));
}

alReiniciar(() => {
  visita++;
  if (chat.auditoria)
    alIrse.set(
      chat.auditoria,
      delTurno.filter(({ esperar, escrito }) => !esperar && escrito),
    );
  nadaDelTurno();
});
