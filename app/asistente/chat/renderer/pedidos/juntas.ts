// Las respuestas a las tarjetas esperan aquí unos segundos y salen juntas. Están guardadas hasta que se
// sabe que llegaron: las que no, salen al volver a abrir el asistente de su auditoría.

import { almacen } from '../../../../cimientos/piezas/renderer/almacen.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe, partesDe } from '../../../../cimientos/puente/comun/trabajo.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { notaDe } from '../../../sesiones/comun/nota.ts';
import type { SavedChatLine } from '../../../sesiones/comun/registros.ts';
import * as Guardadas from '../../comun/juntas.ts';
import { type Grupo, grupoDe, Juntas } from '../../comun/juntas.ts';
import { antesDeEnviar, enviar } from '../envio/enviar.ts';
import { mandarDetras } from '../envio/mandar.ts';
import { alReiniciar, chat, conectado } from '../estado.ts';
import { vecinosDelChat } from '../vecinos.ts';

/** Le pide trabajo, o que lea una respuesta pegada; lo demás que se junta ya lo decidió la persona, y quedó anotado. */
const PIDE = /^(?:pedido-|R\d)/;

interface EnCamino extends Grupo {
  /** La auditoría a cuyo asistente se le mandó. */
  carpeta: string;
}

/** Los que salieron y todavía no se sabe si llegaron, también de las que ya no se ven. */
const enCamino = new Set<EnCamino>();
/** Las guardadas de la auditoría en pantalla ya están entre las de aquí. */
let traidas = false;
/** Detrás va un mensaje: si la sesión se cerró, él la abre. */
let vaOtro = false;

const deAqui = (): string | null => chat.auditoria && carpetaDe(chat.auditoria);

const lasQueVan = (carpeta: string | null) =>
  [...enCamino].filter(uno => uno.carpeta === carpeta).flatMap(uno => uno.respuestas);

/** Las que salieron entonces ya llegaron. */
function quitarLasDe(auditoria: Trabajo, salio?: string): void {
  const quedan = Guardadas.leer(almacen, auditoria).filter(r => r.salio !== salio);
  Guardadas.guardar(almacen, auditoria, quedan);
}

async function mandar(grupo: Grupo, auditoria: Trabajo): Promise<void> {
  const salio = new Date().toISOString();
  const carpeta = carpetaDe(auditoria);
  const este = { ...grupo, carpeta, respuestas: grupo.respuestas.map(r => ({ ...r, salio })) };
  enCamino.add(este);
  const { ejercicio } = partesDe(auditoria);
  const mensaje = grupo.respuestas.map(r => Guardadas.conSuAno(r, ejercicio)).join('\n\n');
  const yaDecidido = !grupo.ids.some(id => PIDE.test(id));
  const anos = new Set(grupo.respuestas.map(r => Guardadas.anoDe(r) ?? ejercicio ?? ''));
  // En el mismo chat se lee lo de todos sus años.
  const nota = notaDe(null, vecinosDelChat.enCualAno?.(auditoria) && enumerar([...anos]));
  const burbuja = enviar(mensaje, grupo.visible, [], { quieto: true, yaDecidido, nota });
  vecinosDelChat.pintarTarjetas?.();
  const llego = (await burbuja.envio) ?? true;
  enCamino.delete(este);
  if (llego) quitarLasDe(auditoria, salio);
  if (deAqui() !== carpeta) return;
  // Sin haber llegado, vuelven a esperar; si mientras se vio otra, o se pasó a otro de sus años, salen desde ahí.
  juntas.devolver(llego ? { respuestas: [] } : grupo);
  if (llego) return;
  if (!burbuja.isConnected) juntas.posponer();
  vecinosDelChat.pintarTarjetas?.();
}

export const juntas = new Juntas({
  alSoltar(grupo) {
    if ((conectado() || vaOtro) && chat.auditoria) void mandar(grupo, chat.auditoria);
    else juntas.devolver(grupo);
  },
  alCambiar(respuestas) {
    const todas = [...lasQueVan(deAqui()), ...respuestas];
    if (!chat.auditoria) return;
    // Su asistente todavía abre: las que dejó la vez pasada siguen esperando, delante de éstas.
    const ids = new Set(todas.map(r => r.id));
    const deAntes = traidas
      ? []
      : Guardadas.leer(almacen, chat.auditoria).filter(({ id }) => !ids.has(id));
    Guardadas.guardar(almacen, chat.auditoria, [...deAntes, ...todas]);
  },
  reloj: {
    poner: (f, ms) => setTimeout(f, ms),
    quitar: cuenta => clearTimeout(cuenta as ReturnType<typeof setTimeout>),
  },
});

/** Su respuesta no ha salido; la de la vez pasada tampoco, hasta que abra el asistente. */
export const esperaSalir = (id: string): boolean =>
  juntas.pendientes().includes(id) ||
  (!traidas &&
    chat.auditoria !== null &&
    Guardadas.leer(almacen, chat.auditoria).some(una => una.id === id));

/** La que se acaba de dejar de ver: su asistente sigue abierto. */
let laDeAntes: string | null = null;

/** Quedó anotada cuando ya se veía otra: su asistente la espera, y le llega por detrás. */
async function mandarEnOtra(suya: Guardadas.RespuestaDeTarjeta, auditoria: Trabajo): Promise<void> {
  const { carpeta, ejercicio } = partesDe(auditoria);
  const este = { ...grupoDe([suya]), carpeta };
  enCamino.add(este);
  const texto = Guardadas.conSuAno(suya, ejercicio);
  const { llego } = await mandarDetras(auditoria, { texto, visible: suya.visible, adjuntos: [] });
  enCamino.delete(este);
  if (llego) quitarLasDe(auditoria, suya.salio);
  else if (deAqui() === carpeta) {
    juntas.devolver(este);
    juntas.posponer();
  }
}

/** Lo que se contestó en una auditoría es sólo de ella, aunque mientras tanto se haya abierto otra. */
export function juntarEn(auditoria: Trabajo, respuesta: Guardadas.RespuestaDeTarjeta): void {
  const { carpeta, ejercicio } = partesDe(auditoria);
  const suya = { ...respuesta, ...(ejercicio && { ejercicio }) };
  if (deAqui() === carpeta) {
    juntas.agregar(suya);
    return;
  }
  const salio = suya.salio ?? new Date().toISOString();
  const otras = Guardadas.leer(almacen, auditoria).filter(({ id }) => id !== respuesta.id);
  Guardadas.guardar(almacen, auditoria, [...otras, { ...suya, salio }]);
  if (carpeta === laDeAntes) void mandarEnOtra({ ...suya, salio }, auditoria);
}

/** El asistente de la auditoría ya contesta: sale lo que se quedó esperando. */
export function soltarGuardadas(platicado: readonly SavedChatLine[]): void {
  if (chat.auditoria) {
    const van = new Set(lasQueVan(deAqui()).map(r => r.salio));
    const guardadas = Guardadas.leer(almacen, chat.auditoria).filter(r => !van.has(r.salio));
    traidas = true;
    juntas.devolver({ respuestas: Guardadas.porMandar(guardadas, platicado) });
  }
  juntas.soltar();
}

antesDeEnviar(() => {
  vaOtro = true;
  juntas.soltar();
  vaOtro = false;
});
alReiniciar(() => {
  laDeAntes = deAqui() ?? laDeAntes;
  traidas = false;
  juntas.descartar();
});
