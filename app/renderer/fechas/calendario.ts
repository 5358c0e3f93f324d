// «Calendario»: cada fecha de la auditoría y cómo va, y llevárselas a otro calendario. La que más urge se
// dice también arriba del panel.
import type { DatesRecord, FilaDeCalendario } from '../../comun/fechas/ver.ts';
import { irAlCorreo } from '../cliente/ir.ts';
import { esMac } from '../pagina.ts';
import { armarAviso } from '../panel/avisos.ts';
import { enEsta } from '../panel/en_esta.ts';
import { irASeccion } from '../panel/ir.ts';
import { pintarSeccion } from '../panel/seccion.ts';
import type { Pintor } from '../panel/visor.ts';
import { botonPlaticar } from '../papeles/renglon.ts';
import { ponerOculto, ponerTexto, renglonTitulo } from '../piezas/comunes.ts';
import { $, boton, con, nodo } from '../piezas/nodo.ts';
import { ponerCuenta, ponerLista } from '../piezas/pliegues/pliegues.ts';
import { cabezaAviso, pastillas } from '../piezas/senales/pastillas.ts';
import { decirEn } from '../piezas/un_momento.ts';
import { varemo } from '../puente.ts';

const AVISO = 'aviso-fechas';
const CUANTAS = 6;

/** Lo que ya va bien no pide nada. */
const pideAlgo = ({ pastilla: { tono } }: FilaDeCalendario) => tono === 'rojo' || tono === 'warn';

function fila(una: FilaDeCalendario): HTMLElement {
  const { titulo, fecha, texto, fundamento, pastilla, deCliente, deEquipo } = una;
  const que = con(nodo('p', 'nota'), fecha && nodo('strong', 'cuando-es', `${fecha}. `), texto);
  const botones = pideAlgo(una) && [
    deCliente && boton('boton-vidrio', 'Ver el correo de la semana', irAlCorreo),
    deEquipo &&
      boton('boton-vidrio', 'Ver el mensaje para el equipo', () =>
        irASeccion('#lista-pedir-equipo'),
      ),
    botonPlaticar('Calendario', titulo, `${pastilla.texto}: ${texto}`),
  ];
  return con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(nodo('span', 'nombre-papel', titulo), pastillas([pastilla])),
    que,
    fundamento && nodo('p', 'nota chica', fundamento),
    botones && con(nodo('div', 'bloque-botones'), ...botones),
  );
}

/** El tono de la sección es el de lo que más urge. */
const tonoDe = (filas: readonly FilaDeCalendario[]) =>
  (['rojo', 'warn'] as const).find(tono => filas.some(({ pastilla }) => pastilla.tono === tono)) ??
  (filas.every(({ pastilla }) => pastilla.tono === 'ok') ? 'ok' : '');

let texto: HTMLElement | undefined;

function pintarAviso(aviso: DatesRecord['aviso']): void {
  ponerOculto($(`#${AVISO}`)!, !aviso);
  if (!aviso) return;
  if (!texto) {
    texto = nodo('p');
    const ver = boton('boton-vidrio', 'Ver el calendario', () => irASeccion('#lista-calendario'));
    armarAviso(AVISO, 'calendario', '', texto, con(nodo('div', 'aviso-botones'), ver));
  }
  const { titulo, pastilla, mas } = aviso;
  const otras =
    mas === 0
      ? ''
      : mas === 1
        ? ' Y otra fecha en el calendario.'
        : ` Y ${mas} fechas más en el calendario.`;
  ponerTexto(texto, `${aviso.texto}${otras}`);
  cabezaAviso(AVISO, { titulo, pastillas: pastilla.texto ? [pastilla] : [] });
}

export const pintores: readonly Pintor[] = [
  {
    de: ['fechas'],
    pintar({ fechas }) {
      pintarAviso(fechas?.aviso ?? null);
      const filas = fechas?.filas ?? [];
      ponerCuenta($('#cuenta-calendario'), filas.length, tonoDe(filas));
      pintarSeccion('#lista-calendario', filas.length > 0, () => {
        ponerOculto($('#calendario-llevar')!, !fechas?.conDias);
        const como = { clave: ({ clave }: FilaDeCalendario) => clave, fila };
        return ponerLista($('#calendario-filas')!, filas, como, 'calendario', CUANTAS);
      });
    },
  },
];

async function llevar(): Promise<void> {
  const mensaje = $('#calendario-mensaje')!;
  const hecho = await varemo
    .calendarioIcs(enEsta())
    .catch(() => ({ error: 'No se pudo armar el archivo.' }));
  if ('error' in hecho) return decirEn(mensaje, hecho.error, { falla: true });
  if ('cancelado' in hecho) return decirEn(mensaje, '');
  const cuantas = hecho.eventos ? `Listo: ${hecho.eventos} fechas.` : 'Listo.';
  const donde = esMac() ? 'de la Mac o de Outlook' : 'de Outlook';
  mensaje.textContent = `${cuantas} Ábrelo para agregarlo a tu calendario ${donde}; en el de Google, en Configuración › Importar.`;
}

export function iniciarFechas(): void {
  $('#calendario-ics')!.addEventListener('click', () => void llevar());
}
