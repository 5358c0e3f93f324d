// Lo que el asistente, o alguien a distancia, dejó pedido para después. Lo de la auditoría en pantalla
// sale por aquí a su hora, a la vista en el chat; lo de las demás lo manda el proceso principal.

import { razonOcupado } from '../../../asistente/chat/comun/enfila.ts';
import { mostrarChat } from '../../../asistente/chat/renderer/columna/columna.ts';
import { enviar } from '../../../asistente/chat/renderer/envio/enviar.ts';
import { alCambiarChat, chat } from '../../../asistente/chat/renderer/estado.ts';
import { subirHastaArriba } from '../../../asistente/chat/renderer/mensajes/lugar.ts';
import { alSoltarPedidos } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { vecinosDelChat } from '../../../asistente/chat/renderer/vecinos.ts';
import { notaDe } from '../../../asistente/sesiones/comun/nota.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { abierta, alPintarVisor, type Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  noSePudo,
  preguntaDe,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  marcaProgramado,
  mensajeProgramado,
  sePuedeYa,
} from '../../../fila/turnos/comun/programados/palabras.ts';
import type { ScheduledRequestView } from '../../../fila/turnos/comun/programados/registro.ts';

/** Dónde se pinta: en la tarjeta, o en la hoja que enseña todos. */
export interface Lugar {
  /** Distingue sus preguntas de las del otro lugar. */
  clave: string;
  /** La persona sigue en el chat. */
  alIrAlChat?: () => void;
}

/** Lo que no se pudo mandar se intenta otra vez después de esto. */
const OTRA_VEZ = 60_000;

/** Ya se pidieron, o se quitaron: no tienen renglón ni se vuelven a pedir. */
const pidiendo = new Set<string>();
/** Los pedidos antes de su hora: hasta que acabe el turno no se sabe si se atendieron. */
const enAtencion = new Map<string, ScheduledRequestView>();
const fallo = new Map<string, number>();

const oyentes: (() => void)[] = [];

/** Cambió cuáles se están pidiendo. */
export const alProgramar = (f: () => void): void => void oyentes.push(f);
const avisar = () => {
  for (const f of oyentes) f();
};

export const seEstaPidiendo = (id: string): boolean => pidiendo.has(id);

function soltar(id: string): void {
  pidiendo.delete(id);
  avisar();
}

/** Sale de la lista. Si el aviso no llega, el proceso principal ya sabe que se mandó. */
const yaSeMando = (id: string) => void varemo.programado({ id, accion: 'enviado' }).catch(() => {});

/** Por qué a esta persona ya no se le trabaja nada, como cuando le quitan el acceso; o nadie la oye. */
const porQueNo = () =>
  razonOcupado({ conectado: chat.sesionLista, ocupado: false, sinCliente: true });

/** `en` es la auditoría que lo dejó pedido: si el chat ya es de otra, ahí no se dice. */
async function pedirProgramado(
  uno: ScheduledRequestView,
  en: Trabajo,
  ya: boolean,
): Promise<boolean> {
  const { id } = uno;
  const mensaje = mensajeProgramado(uno, ya);
  if (!mensaje || pidiendo.has(id) || chat.auditoria !== en) return false;
  pidiendo.add(id);
  avisar();
  const nota = notaDe(marcaProgramado(uno, ya), vecinosDelChat.enCualAno?.(en));
  const burbuja = enviar(mensaje.texto, mensaje.visible, [], { quieto: true, nota });
  // Lo que sale solo no mueve lo que la persona lee ni abre el chat que cerró.
  if (ya) {
    mostrarChat(true);
    subirHastaArriba(burbuja);
  }
  if (!(await burbuja.envio)) {
    fallo.set(id, Date.now());
    soltar(id);
    return false;
  }
  // Si ya se ve otra auditoría, el turno que acabe ahí no es el suyo.
  if (ya && !uno.vencido && chat.auditoria === en) enAtencion.set(id, uno);
  else yaSeMando(id);
  return true;
}

/** Manda lo que ya toca de la auditoría abierta, aunque se vea el despacho o una copia: nadie más lo manda. */
function revisarProgramados(): void {
  if (!abierta) return;
  const { trabajo, copiaInicial } = abierta;
  const programados = abierta.programados ?? [];
  // Los que salieron de la lista ya no hay que recordarlos.
  for (const id of pidiendo)
    if (!enAtencion.has(id) && !programados.some(uno => uno.id === id)) pidiendo.delete(id);
  if (copiaInicial || chat.auditoria !== trabajo || porQueNo()) return;
  for (const uno of programados)
    if (uno.vencido && Date.now() - (fallo.get(uno.id) ?? 0) > OTRA_VEZ)
      void pedirProgramado(uno, trabajo, false);
}

export const pintores: readonly Pintor[] = [
  { de: ['programados', 'copiaInicial'], deLaAbierta: true, pintar: revisarProgramados },
];

/** Acabó el turno que los atendía; `cortado`, si la persona lo detuvo o se cerró la sesión. */
function asentar(cortado: boolean): void {
  for (const [id, { cuando }] of enAtencion) {
    const faltaSuHora = cuando === null || cuando * 1000 > Date.now();
    if (cortado && faltaSuHora) soltar(id);
    else yaSeMando(id);
  }
  enAtencion.clear();
}

export function botonesDelProgramado(uno: ScheduledRequestView, lugar: Lugar): HTMLElement[] {
  const clave = (que: string) => `${lugar.clave}programado:${uno.id}:${que}`;
  const yaNo = uno.trasEstado === 'detuvo';
  const hacerlo =
    sePuedeYa(uno) &&
    conPregunta(boton('boton-vidrio', 'Hacerlo ya'), clave('ya'), () => {
      const en = laQueSeVe();
      return {
        q: preguntaDe(yaNo ? 'programadoTrasYa' : 'programadoYa'),
        async alSi() {
          const razon = porQueNo();
          if (razon) throw noSePudo(razon);
          const salio = await pedirProgramado(uno, en, true);
          if (salio) lugar.alIrAlChat?.();
          return salio;
        },
      };
    });
  const quitar = conPregunta(boton('boton-texto peligro', 'Quitar'), clave('quitar'), () => ({
    q: preguntaDe(uno.tras ? 'programadoTras' : 'programado'),
    peligro: true,
    async alSi() {
      const { ok } = await varemo.programado({ id: uno.id, accion: 'quitar' });
      if (!ok) return false;
      pidiendo.add(uno.id);
      avisar();
      return true;
    },
  }));
  return hacerlo ? [hacerlo, quitar] : [quitar];
}

export function iniciarProgramados(): void {
  alPintarVisor(revisarProgramados);
  alCambiarChat(revisarProgramados);
  alSoltarPedidos(asentar);
}
