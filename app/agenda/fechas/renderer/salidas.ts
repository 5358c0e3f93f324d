// Lo que se puede hacer con cada fecha del calendario que pide algo.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { loQuePide } from '../../../asistente/chat/renderer/pedidos/fila.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { noLeToca } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { irAlCorreo, irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonQueArma } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { boton, con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { FilaDeCalendario } from '../comun/ver.ts';
import { botonesIndependencia } from './equipo.ts';

/** En qué quedó, entre los textos de su renglón. */
function decirAbajo(suyo: HTMLElement, frase: string, falla = false): void {
  const botones = suyo.closest('.bloque-botones');
  const fila = botones?.parentElement;
  if (!fila) return;
  let renglon = fila.querySelector<HTMLElement>(':scope > .mensaje-campo');
  if (!renglon) {
    renglon = nodo('p', 'mensaje-campo');
    renglon.role = 'status';
    botones.before(renglon);
  }
  decirEn(renglon, frase, { falla });
}

function enWord(): HTMLElement {
  const suyo = botonQueArma('boton-vidrio', 'La carta en Word', async () => {
    const ejercicio = String(visor?.ejercicio ?? '');
    const siYaSeFue = paraDecirDespues();
    const hecho = await varemo
      .encargoEnWord({ ...enEsta(), ejercicio })
      .catch(() => ({ error: 'No se pudo armar el Word.' }));
    if ('error' in hecho && !suyo.isConnected) siYaSeFue(hecho.error);
    else if ('error' in hecho) decirAbajo(suyo, hecho.error, true);
    else if ('ok' in hecho) decirAbajo(suyo, 'Guardada en Word: revísala y fírmala.');
  });
  return suyo;
}

const deLaCarta = (): HTMLElement[] => [
  botonPedir('Ya la firmó', 'carta-firmada', {
    pedido:
      'La carta de encargo ya está firmada: aquí está la copia firmada. Anótala en el calendario con su fecha (`calendario.py`) y guárdala con lo de la auditoría. Si se le está pidiendo al cliente, márcala con `solicitudes.py recibido`, para que el correo ya no la pida.',
    visible: 'La carta de encargo ya está firmada: aquí está la copia.',
    clase: 'boton-acento',
    pregunta: 'cartaFirmada',
    conArchivos: true,
    yaDice: 'carta',
    sinCliente: true,
    noLeToca: noLeToca('firmada'),
  }),
  botonPedir('Pedirla al cliente', 'carta-encargo', {
    pedido:
      'Agrega la carta de encargo firmada a lo que se le pide al cliente (`solicitudes.py`), en sus palabras, para el correo de la semana.',
    visible: 'Pídele al cliente la carta de encargo firmada.',
    pregunta: 'cartaEncargoPedir',
  }),
  enWord(),
];

/** También en «Visitas»: el asistente pudo recomendarlas sin dejar su pregunta en el chat de esta compu. */
export function botonDecidirVisitas(): HTMLElement {
  const { texto, visible } = loQuePide('visitas');
  return botonPedir('Decidir las visitas', 'visitas', {
    pedido: texto,
    visible,
    clase: 'boton-acento',
    pregunta: 'decidirVisitas',
    noLeToca: noLeToca('visitas'),
  });
}

/** Sin decirlo, seguiría vencido hasta que se cierre el legajo. */
const delDictamen = (): HTMLElement =>
  botonPedir('Ya se presentó', 'dictamen-presentado', {
    pedido:
      'El dictamen fiscal ya se presentó al SAT. Pregúntame qué día fue y anótalo en el calendario (`calendario.py anotar --cual presentado`).',
    visible: 'El dictamen fiscal ya se presentó: anótalo en el calendario.',
    clase: 'boton-acento',
    pregunta: 'dictamenPresentado',
    yaDice: 'presentado',
    sinCliente: true,
    noLeToca: noLeToca('presentado'),
  });

export const hayParaElEquipo = (): boolean => (visor?.pedirEquipo?.cosas.length ?? 0) > 0;

/** Lo que ya va bien no pide nada; la carta, la independencia y el informe, hasta que estén. */
const pideAlgo = ({ clave, fecha, hecha, pastilla: { tono } }: FilaDeCalendario) =>
  tono === 'rojo' ||
  tono === 'warn' ||
  (['carta', 'independencia'].includes(clave) && !hecha) ||
  (clave === 'informe' && !fecha && !hecha);

export function salidasDe(fila: FilaDeCalendario): HTMLElement | null {
  if (!pideAlgo(fila)) return null;
  const { clave, deCliente, deEquipo, pastilla, texto, titulo } = fila;
  const suyas: Quiza<HTMLElement>[] = [
    ...(clave === 'carta' ? (yaCerrada() ? [enWord()] : deLaCarta()) : []),
    ...(clave === 'independencia' ? botonesIndependencia(fila) : []),
    deCliente && boton('boton-vidrio ver', 'Ver el correo de la semana', irAlCorreo),
    deEquipo &&
      hayParaElEquipo() &&
      boton('boton-vidrio ver', 'Ver el mensaje para el equipo', () =>
        irASeccion('#lista-pedir-equipo'),
      ),
    clave === 'visitas' && !yaCerrada() && botonDecidirVisitas(),
    clave === 'dictamen' && delDictamen(),
    botonPlaticar('Calendario', titulo, `${pastilla.texto}: ${texto}`),
  ];
  return con(nodo('div', 'bloque-botones'), ...suyas);
}
