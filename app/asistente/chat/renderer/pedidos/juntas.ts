// Las respuestas a las tarjetas esperan aquí unos segundos y salen juntas. Están guardadas hasta que se
// sabe que llegaron: las que no, salen al volver a abrir el asistente de su auditoría.

import { almacen } from '../../../../cimientos/piezas/renderer/almacen.ts';
import type { SavedChatLine } from '../../../sesiones/comun/registros.ts';
import * as Guardadas from '../../comun/juntas.ts';
import { type Grupo, Juntas } from '../../comun/juntas.ts';
import { antesDeEnviar, enviar } from '../envio/enviar.ts';
import { alReiniciar, chat, conectado } from '../estado.ts';
import { vecinosDelChat } from '../vecinos.ts';

/** Los que salieron y todavía no se sabe si llegaron, de la auditoría en pantalla. */
let enCamino: Grupo[] = [];
/** Las guardadas de la auditoría en pantalla ya están entre las de aquí. */
let traidas = false;

async function mandar(grupo: Grupo): Promise<void> {
  const { auditoria } = chat;
  const salio = new Date().toISOString();
  const este = { ...grupo, respuestas: grupo.respuestas.map(r => ({ ...r, salio })) };
  enCamino.push(este);
  const { envio } = enviar(grupo.mensaje, grupo.visible, [], { quieto: true });
  vecinosDelChat.pintarTarjetas?.();
  const llego = (await envio) ?? true;
  if (chat.auditoria === auditoria && enCamino.includes(este)) {
    enCamino = enCamino.filter(otro => otro !== este);
    // Sin haber llegado, vuelven a esperar.
    juntas.devolver(llego ? { respuestas: [] } : grupo);
    if (!llego) vecinosDelChat.pintarTarjetas?.();
  } else if (llego && auditoria) {
    // Ya se ve otra auditoría: de la suya se quitan sólo éstas.
    const quedan = Guardadas.leer(almacen, auditoria).filter(r => r.salio !== salio);
    Guardadas.guardar(almacen, auditoria, quedan);
  }
}

export const juntas = new Juntas({
  alSoltar(grupo) {
    if (conectado()) void mandar(grupo);
    else juntas.devolver(grupo);
  },
  alCambiar(respuestas) {
    const todas = [...enCamino.flatMap(grupo => grupo.respuestas), ...respuestas];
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

/** Lo que se contestó en una auditoría es sólo de ella, aunque mientras tanto se haya abierto otra. */
export function juntarEn(auditoria: string, respuesta: Guardadas.RespuestaDeTarjeta): void {
  if (chat.auditoria === auditoria) juntas.agregar(respuesta);
  else {
    const otras = Guardadas.leer(almacen, auditoria).filter(({ id }) => id !== respuesta.id);
    Guardadas.guardar(almacen, auditoria, [...otras, respuesta]);
  }
}

/** El asistente de la auditoría ya contesta: sale lo que se quedó esperando. */
export function soltarGuardadas(platicado: readonly SavedChatLine[]): void {
  if (chat.auditoria) {
    const van = new Set(enCamino.flatMap(grupo => grupo.respuestas.map(r => r.salio)));
    const guardadas = Guardadas.leer(almacen, chat.auditoria).filter(r => !van.has(r.salio));
    traidas = true;
    juntas.devolver({ respuestas: Guardadas.porMandar(guardadas, platicado) });
  }
  juntas.soltar();
}

antesDeEnviar(() => juntas.soltar());
alReiniciar(() => {
  enCamino = [];
  traidas = false;
  juntas.descartar();
});
