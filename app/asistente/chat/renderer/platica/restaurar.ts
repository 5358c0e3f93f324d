// El chat es de la auditoría en pantalla: al cambiar empieza de cero, y lo platicado ahí regresa antes
// de que su asistente conteste. Si seguía trabajando, se ve por dónde va.

import { yaCerrada } from '../../../../cimientos/panel/renderer/cerrada.ts';
import { alPintarVisor, visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { nombreDeSuCarpeta, partesDe } from '../../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { Conversacion, SavedChatLine } from '../../../sesiones/comun/registros.ts';
import { saludoDeRegreso } from '../../comun/guardado.ts';
import { chipsDe } from '../caja/adjuntos.ts';
import { dejarEscrito } from '../caja/escrito.ts';
import { ponerEstado } from '../columna/cabeza.ts';
import { hayTrasDetener, pintarEnEspera } from '../envio/espera.ts';
import { anotarDetenido, seDetuvoLoUltimo, seQuedaSinSalir } from '../envio/mandar.ts';
import {
  alReiniciar,
  aparte,
  caja,
  cambiar,
  chat,
  estadoLibre,
  reiniciarEstado,
} from '../estado.ts';
import { agregar, nuevaBurbuja } from '../mensajes/burbujas.ts';
import { pintarConversacion } from '../mensajes/historia.ts';
import { empezarEn, irAlFinal, irAlFinalDesde, pintarFlecha } from '../mensajes/lugar.ts';
import { avisarDetenidos } from '../turno/agentes.ts';
import { alEventoChat } from '../turno/eventos.ts';
import { cerrarPasos, traerPlan } from '../turno/pasos.ts';

/** Lo guardado de esta auditoría ya está en el chat. */
let conversacionPintada = false;
/** Cuándo se dejó de ver cada auditoría: lo que su asistente dijo desde entonces no se ha leído. */
const seDejo = new Map<string, string>();
let haySinLeer = false;
/** La hora de lo último que se pintó. Con la sesión abierta, lo nuevo llega por ella. */
let pintadoHasta: string | null = '';

const saludo = () => $('#saludo')!;

type Saludo = (empresa: string) => string;

/** El asistente es el mismo en todos sus años: al saludar dice en cuál se está. */
export function enCual(empresa: string, trabajo: string | null): string {
  const { ejercicio } = partesDe(trabajo ?? '');
  return ejercicio ? `${empresa}, ejercicio ${ejercicio}` : empresa;
}
/** El saludo que va con lo que ya se lee arriba, si hay algo. */
let deRegreso: Saludo | null = null;
let saluda: { empresa: string; dice: Saludo; cerrada: boolean } | null = null;

/** El legajo de la auditoría con que se platica ya se cerró; antes de que se lea su panel, no se sabe. */
export const aquiYaCerro = (): boolean => visor?.trabajo === chat.auditoria && yaCerrada();

/** Escribe el saludo de una plática que empieza; si ya hay algo arriba, va el suyo. */
export function saludar(dice: Saludo, empresa = saluda?.empresa ?? ''): void {
  saluda = { empresa, dice: deRegreso ?? dice, cerrada: aquiYaCerro() };
  ponerTexto(saludo(), saluda.dice(empresa));
}

// A la que le corrigen el nombre, o se cierra, también el saludo le dice como está hoy.
alPintarVisor(visor => {
  if (!saluda?.empresa || !visor?.empresa || visor.trabajo !== chat.auditoria) return;
  const sigue = visor.empresa === saluda.empresa && aquiYaCerro() === saluda.cerrada;
  if (sigue || saludo().querySelector('.pide-cuenta')) return;
  saludar(saluda.dice, visor.empresa);
});

function pintarLoGuardado(
  {
    chat: lineas,
    preguntas,
    cortada,
    aMedias,
    leFalta,
  }: Pick<Conversacion, 'chat' | 'preguntas' | 'cortada' | 'aMedias' | 'leFalta'>,
  empresa: string,
  ejemplo: boolean,
): number {
  conversacionPintada = true;
  const hasta = pintadoHasta;
  if (hasta === null) return 0;
  // Por su lugar: si a la compu se le atrasó el reloj, lo de antes dice una hora mayor.
  const nuevas = lineas.slice(lineas.findLastIndex(({ t }) => t === hasta) + 1);
  pintadoHasta = nuevas.at(-1)?.t ?? hasta;
  const dejada = seDejo.get(chat.auditoria ?? '');
  haySinLeer ||= nuevas.some(({ quien, t }) => quien === 'asistente' && dejada && t > dejada);
  const cuantas = pintarConversacion(nuevas, preguntas, saludo(), { sigue: hasta !== '' });
  const detenido = seDetuvoLoUltimo();
  // Las preguntas que esperan van debajo del saludo: con sólo ellas, arriba no hay nada que leer.
  const platicaron = lineas.some(({ quien }) => quien !== 'tarjeta');
  if (cuantas > 0 && platicaron && !saludo().hidden) {
    const respuestas = preguntas.flatMap(({ respuesta }) => respuesta?.visible ?? []);
    const quedo = { ejemplo, detenido, cortada, aMedias, leFalta, respuestas };
    deRegreso = como =>
      saludoDeRegreso(enCual(como, chat.auditoria), lineas, { ...quedo, cerrada: aquiYaCerro() });
    // Si pide la cuenta, eso se queda hasta que la haya.
    if (!saludo().querySelector('.pide-cuenta')) saludar(deRegreso, empresa);
  }
  return cuantas;
}

/**
 * Las preguntas que esperan van debajo del saludo, y pueden ser muchas: se empieza por él, por lo que pide la
 * cuenta o, si el asistente contestó mientras se veía otra, por lo último que se le pidió.
 */
function alUltimo(): void {
  const pide = $('#mensajes .pide-cuenta')?.closest<HTMLElement>('.burbuja');
  const pedidos = haySinLeer
    ? document.querySelectorAll<HTMLElement>('#mensajes .burbuja.tuya')
    : [];
  const ultimo = pide ?? [...pedidos].at(-1);
  if (saludo().hidden) irAlFinal('instant');
  else if (ultimo) irAlFinalDesde(ultimo);
  // Quien ya le escribió, mientras abría, sigue en lo suyo.
  else if (!$('#saludo ~ .burbuja.tuya')) empezarEn(saludo());
  pintarFlecha();
}

export interface DeQuien {
  trabajo: Trabajo;
  empresa: string;
  ejemplo: boolean;
}

/** Pinta lo guardado sin esperar a la sesión, que puede tardar o no abrir. */
export async function pintarGuardado({ trabajo, empresa, ejemplo }: DeQuien): Promise<number> {
  if (conversacionPintada) return 0;
  const guardado = await varemo.chatGuardado(trabajo).catch(() => null);
  const llegoTarde = conversacionPintada || chat.auditoria !== trabajo;
  if (!guardado || llegoTarde || guardado.trabajo !== trabajo) return 0;
  const cuantas = pintarLoGuardado(guardado, empresa, ejemplo);
  alUltimo();
  return cuantas;
}

/** Lo último que se dijo en la que se ve es de la persona, y de antes de irse a otra. */
export function sigueSinRespuesta({ chat: lineas }: Pick<Conversacion, 'chat'>): boolean {
  const ultima = lineas.at(-1);
  return ultima?.quien === 'persona' && ultima.t <= (seDejo.get(chat.auditoria ?? '') ?? '');
}

/**
 * Lo último que se pidió va junto a lo que sigue haciendo, y no arriba de las preguntas que ya esperaban: su respuesta
 * parecería de ellas.
 */
function bajarLoPedido(lineas: readonly SavedChatLine[]): void {
  let pedido = [...document.querySelectorAll('#mensajes .burbuja.tuya')].at(-1);
  if (!pedido) return;
  // Pudo pedir otra cosa mientras trabajaba.
  while (pedido.previousElementSibling?.matches('.burbuja.tuya, .marca'))
    pedido = pedido.previousElementSibling;
  const antes = lineas.slice(
    0,
    lineas.findLastIndex(({ quien }) => quien === 'persona'),
  );
  const esperaban = new Set(antes.map(linea => linea.quien === 'tarjeta' && linea.id));
  const ultima = [...document.querySelectorAll<HTMLElement>('#mensajes > .pregunta')].findLast(
    ({ dataset }) => esperaban.has(dataset.id!),
  );
  if (!ultima) return;
  const suyo = document.createRange();
  suyo.setStartBefore(pedido);
  suyo.setEndBefore(saludo());
  const suyos = suyo.extractContents();
  // El alto apuntado era también el de lo que se queda arriba.
  for (const grupo of suyos.querySelectorAll('.medida')) grupo.classList.remove('medida');
  // Lo que la sigue es su fila de «Copiar».
  ultima.nextElementSibling?.after(suyos);
}

/** Lo que contestó la sesión al abrirse: lo platicado y, si seguía trabajando, su turno. */
export function restaurar(
  conversacion: Conversacion,
  { empresa, ejemplo }: Pick<DeQuien, 'empresa' | 'ejemplo'>,
): void {
  const { retomada, ocupada, eventos, esperando } = conversacion;
  const sigue = retomada && (ocupada || conversacion.aparte > 0);
  // Sigue donde iba: un segundo saludo sobra.
  if (sigue) saludo().hidden = true;
  const yaSeLee = conversacionPintada;
  // También lo que se dijo desde que se leyó lo guardado.
  pintarLoGuardado(conversacion, empresa, ejemplo);
  pintadoHasta = null;
  if (sigue) bajarLoPedido(conversacion.chat);
  if (retomada) {
    cambiar({ retomando: true });
    try {
      for (const ev of eventos) alEventoChat(ev);
    } finally {
      cambiar({ retomando: false });
    }
  }
  if (retomada) traerPlan(conversacion.plan);
  if (conversacion.detenidos.length > 0) {
    for (const uno of conversacion.detenidos) aparte.seDetuvo(uno, uno.t ?? Date.now());
    avisarDetenidos(conversacion.detenidos);
  }
  if (sigue) {
    // En un turno ya lo dijo lo que se volvió a contar, como que espera el internet.
    if (!chat.ocupado) ponerEstado(ocupada ? 'Trabajando…' : estadoLibre());
    if (ocupada && !chat.ocupado)
      cambiar({ ocupado: true, inicioTurno: chat.inicioTurno ?? Date.now() });
  }
  for (const { id, visible, texto = visible, adjuntos, alFinal, nota } of esperando) {
    cerrarPasos();
    const burbuja = agregar('tuya', visible);
    if (adjuntos.length > 0) burbuja.append(chipsDe(adjuntos));
    const suyo = { texto, visible, escrito: visible, subir: adjuntos, sobre: null };
    pintarEnEspera(burbuja, suyo, { id, alFinal, ...(nota && { nota }) });
  }
  // A quien ya leía lo guardado no se le mueve de su lugar.
  if (!yaSeLee || sigue) alUltimo();
}

/** La página va a enseñar otra auditoría. Si ya se sabe cuál, lo que se escriba desde ahora es de ella. */
export function reiniciarChat(auditoria: Trabajo | null = null): void {
  // Ya se le pidió que parara, y aquí no se verá cuándo.
  if (chat.deteniendo && !hayTrasDetener()) anotarDetenido();
  if (chat.auditoria) seDejo.set(chat.auditoria, new Date().toISOString());
  const sinSalir = seQuedaSinSalir() && chat.auditoria;
  const empresa = saluda?.empresa;
  dejarEscrito();
  reiniciarEstado();
  ponerEstado('Conectando…');
  caja?.vaciar();
  const mensajes = $('#mensajes')!;
  const espacio = mensajes.querySelector(':scope > .espacio-final');
  const nuevo = nuevaBurbuja('suya');
  nuevo.id = 'saludo';
  mensajes.replaceChildren(nuevo, ...(espacio ? [espacio] : []));
  empezarEn(nuevo);
  pintarFlecha();
  cambiar({ auditoria });
  // La dejó creyendo que ya trabajaba.
  if (sinSalir)
    agregar(
      'aviso',
      `En ${enCual(empresa || nombreDeSuCarpeta(sinSalir), sinSalir)}, el asistente todavía abría y lo que le escribiste no salió. Está en su caja, para que lo mandes.`,
    );
}

/** Esa ya abrió, y leerla puede tardar: lo que se escriba desde ahora es de ella. La que ya se veía sigue como estaba. */
export function pasarA(trabajo: Trabajo): void {
  if (trabajo !== chat.auditoria) reiniciarChat(trabajo);
}

alReiniciar(() => {
  conversacionPintada = false;
  haySinLeer = false;
  pintadoHasta = '';
  deRegreso = null;
  saluda = null;
});
