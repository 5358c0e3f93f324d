// Lo que la persona tiene en la caja y no ha mandado, texto y archivos, es de su auditoría: ahí se queda
// al pasar a otra, y ahí sigue al volver a abrir la aplicación.
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { Escrito } from '../../../sesiones/comun/registros.ts';
import { elQueInterrumpe, losQueEsperan } from '../envio/espera.ts';
import { loQueVa, loQueVaDeAqui, seSupoLoDeAntes } from '../envio/mandar.ts';
import { chat, caja as laCaja, type TarjetaSobre } from '../estado.ts';

const UN_RATO = 300;

const caja = () => $<HTMLTextAreaElement>('#entrada-chat')!;

/** La auditoría cuyo texto ya está en la caja; antes de traerlo no se guarda nada encima. */
let suya: Trabajo | null = null;
let reloj: ReturnType<typeof setTimeout> | undefined;

/** Escribe en la caja como si la persona lo hubiera hecho. */
export function escribir(texto: string): void {
  caja().value = texto;
  caja().dispatchEvent(new Event('input', { bubbles: true }));
}

const enLaCaja = () => ({ texto: caja().value, archivos: [...(laCaja?.archivos() ?? [])] });

/** Lo que ya salió de la caja y todavía no se sabe si llegó. */
const enCamino = (trabajo: Trabajo) => [...loQueVa(trabajo), ...elQueInterrumpe()];

/** Guarda ya lo que falte. */
export function guardarEscrito(): void {
  if (reloj === undefined) return;
  clearTimeout(reloj);
  reloj = undefined;
  if (!suya) return;
  const van = enCamino(suya);
  const cajas = [...van, enLaCaja()];
  varemo.guardarEscrito({ trabajo: suya, cajas, esperan: losQueEsperan() }).catch(() => {});
  // Se guarda otra vez, sin ello, cuando ya se sepa que llegó.
  if (van.length > 0) guardarAlRato();
}

/** Lo que la carpeta de una auditoría no pudo recibir al dejarla; a veces tarda en saberse. */
const sinDejar = new Map<Trabajo, Promise<Escrito['cajas']>>();

/** La tarjeta de la que hablaba lo que se quedó escrito en cada una: sin ella, «¿ya lo pediste?» no dice de qué. */
const tarjetas = new Map<Trabajo, TarjetaSobre>();

/** La persona se va a otra auditoría. Lo que escribió mientras ésta se conectaba también se queda. */
export function dejarEscrito(): void {
  guardarEscrito();
  const { auditoria: trabajo, sobre } = chat;
  if (trabajo && sobre && caja().value.trim()) tarjetas.set(trabajo, sobre);
  if (suya || !trabajo) return;
  const cajas = [...loQueVaDeAqui(), ...elQueInterrumpe(), enLaCaja()];
  const hay = cajas.some(({ texto, archivos }) => texto.trim() || archivos.length > 0);
  if (!hay) return;
  const antes = sinDejar.get(trabajo) ?? [];
  const falta = varemo.guardarEscrito({ trabajo, cajas, esperan: [], seSuma: true }).then(
    () => antes,
    async () => [...(await antes), ...cajas],
  );
  sinDejar.set(trabajo, falta);
}

export function guardarAlRato(): void {
  reloj ??= setTimeout(guardarEscrito, UN_RATO);
}

/** Lo que su carpeta no recibió regresa a la caja, aunque siga sin contestar. */
async function traerLoSinDejar(trabajo: Trabajo): Promise<void> {
  const falta = sinDejar.get(trabajo);
  const cajas = (await falta) ?? [];
  // Ya se trajo, o la persona se fue otra vez.
  if (sinDejar.get(trabajo) !== falta || chat.auditoria !== trabajo) return;
  sinDejar.delete(trabajo);
  for (const { texto, archivos } of cajas) {
    if (texto) escribir([caja().value, texto].filter(Boolean).join('\n\n'));
    if (archivos.length > 0) laCaja?.subir(archivos);
  }
}

export async function traerEscrito(trabajo: Trabajo): Promise<void> {
  if (suya === trabajo) return;
  await traerLoSinDejar(trabajo);
  await seSupoLoDeAntes(trabajo);
  const escrito = await varemo.loEscrito(trabajo).catch(() => undefined);
  // Si no se pudo leer, lo que ya estaba guardado sigue ahí: se trae la próxima vez que se abra.
  if (escrito === undefined || suya === trabajo || chat.auditoria !== trabajo) return;
  suya = trabajo;
  const { texto, archivos } = escrito ?? { texto: '', archivos: [] };
  if (archivos.length > 0) laCaja?.subir(archivos);
  const { value } = caja();
  // Lo que esperaba a una sesión que acaba de cerrarse pudo regresar antes.
  if (texto && !value.includes(texto)) escribir(value.trim() ? `${texto}\n\n${value}` : texto);
  // Antes de saber qué había, lo que la persona escribió o mandó no se había guardado.
  else if (value || enCamino(trabajo).length > 0) guardarAlRato();
  const tarjeta = tarjetas.get(trabajo);
  tarjetas.delete(trabajo);
  if (tarjeta && texto && !chat.sobre) laCaja?.platicarSobre(tarjeta);
}

/** La caja queda en blanco, para lo de otra auditoría. */
export function soltarEscrito(): void {
  suya = null;
  escribir('');
}

export function iniciarEscrito(): void {
  caja().addEventListener('input', guardarAlRato);
  // Lo último que se escribió también se guarda si la ventana se cierra enseguida.
  addEventListener('beforeunload', guardarEscrito);
}
