// «La carta del año pasado»: cada observación con cómo va este año, y el seguimiento para llevárselo.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { armaAlPicar } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerTexto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, negritas, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { copiarCarta } from '../../../dudas/cliente/renderer/carta.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import type { Observacion } from '../comun/ver.ts';

const DONDE = 'La carta del año pasado';

const revisar = ({ id, titulo }: Observacion): HTMLElement =>
  botonPedir('Revisarla', id, {
    pedido: `Revisa con la evidencia de este año la observación ${id} de la carta del año pasado (“${titulo}”) con \`observaciones.py seguimiento\`: si ya hay evidencia, anota cómo va (corregida, en parte, igual o ya no aplica) con su prueba; si todavía no la hay, dime qué espera.`,
    visible: `Revisa la observación “${titulo}” con lo de este año.`,
    pregunta: 'cartaRevisar',
    datos: { titulo },
  });

const renglon = (clase: string, etiqueta: string, dice: Node | string) =>
  con(nodo('p', clase), negritas(`${etiqueta}:`), ' ', dice);

function fila(una: Observacion): HTMLElement {
  const { id, titulo, area, estadoTexto, tono, observado, esteAno, nota } = una;
  const porRevisar = una.estado === 'por_revisar';
  const textos = con(
    nodo('div', 'textos'),
    renglonTitulo(
      nodo('span', 'nombre-papel tal-cual', titulo),
      pastillas([{ texto: estadoTexto, tono }]),
    ),
    area && nodo('p', 'rubro-papel tal-cual', area),
    renglon('nota-papel', 'Se observó', talCual(conPunto(observado))),
    esteAno && renglon('nota-papel', 'Este año', conPunto(esteAno)),
    nota && renglon('detalle-trabaja', 'Para la carta nueva', nota),
    porRevisar &&
      !soloVer &&
      !yaCerrada() &&
      nodo(
        'p',
        'nota chica',
        'Si todavía no hay evidencia de este año, el asistente te dice qué espera.',
      ),
  );
  const contexto = `${id}, ${estadoTexto}; se observó: ${observado}`;
  const botones =
    !soloVer &&
    con(
      nodo('div', 'bloque-botones'),
      porRevisar && revisar(una),
      botonPlaticar(DONDE, titulo, contexto),
    );
  return con(nodo('div', 'fila-lista fila-papel'), textos, botones);
}

export function pintarCarta({ carta }: Pick<VisorRecord, 'carta'>): void {
  pintarSeccion('#lista-carta', Boolean(carta), () => {
    ponerTexto($('#carta-resumen')!, carta!.texto);
    const como = { clave: ({ id }: Observacion) => id, fila, con: [Boolean(soloVer), yaCerrada()] };
    return ponerLista($('#carta-filas')!, carta!.filas, como, 'carta');
  });
  if (!carta) return;
  const { corregidas, total } = carta;
  ponerCuenta($('#cuenta-carta'), `${corregidas}/${total}`, corregidas === total ? 'ok' : 'warn');
}

export const pintores: readonly Pintor[] = [{ de: ['carta', 'fechas'], pintar: pintarCarta }];

const mensaje = () => $('#carta-mensaje')!;

async function copiar(): Promise<void> {
  const texto = visor?.carta?.markdown;
  if (!texto) return;
  const si = await copiarCarta(texto);
  decirAqui(mensaje())(si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
}

async function aWord(): Promise<void> {
  const { trabajo, ejercicio } = enCual();
  const decir = decirAqui(mensaje());
  const hecho = await varemo
    .cartaEnWord({ trabajo, ejercicio })
    .catch(() => ({ error: 'No se pudo armar el Word.' }));
  if ('error' in hecho) decir(hecho.error, { falla: true });
  else decir('ok' in hecho ? 'Guardado en Word.' : '');
}

export function iniciarCarta(): void {
  $('#carta-copiar')!.addEventListener('click', () => void copiar());
  armaAlPicar($('#carta-word')!, aWord);
}
