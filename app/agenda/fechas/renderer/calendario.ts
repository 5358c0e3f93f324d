// «Calendario»: cada fecha de la auditoría y cómo va, y llevárselas a otro calendario. La que más urge se
// dice también arriba del panel.

import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo, sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { armaAlPicar } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import {
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { esMac } from '../../../cimientos/piezas/renderer/pagina.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { cabezaAviso, pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { resumenSinLista } from '../comun/equipo.ts';
import type { DatesRecord, FilaDeCalendario } from '../comun/ver.ts';
import { iniciarCerrado, pintarCerrado } from './cerrado.ts';
import { equipoIndependencia, renglonDelEquipo, seLeeElAviso } from './equipo.ts';
import { iniciarFormas, pintarFormas } from './formas.ts';
import { hayParaElEquipo, salidasDe } from './salidas.ts';

const AVISO = 'aviso-fechas';

function fila(una: FilaDeCalendario): HTMLElement {
  const { titulo, fecha, texto, nota, fundamento, pastilla, equipo } = una;
  const conLista = equipo !== null && equipo.personas.length > 0;
  const que = con(
    nodo('p', 'nota-papel'),
    fecha && nodo('strong', 'cuando-es', `${fecha}. `),
    conLista ? resumenSinLista(texto, visor?.correcciones?.yo?.nombre) : texto,
  );
  return con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(nodo('span', 'nombre-papel', titulo), pastillas([pastilla])),
    que,
    nota && nodo('p', 'rubro-papel', nota),
    fundamento && nodo('p', 'rubro-papel', fundamento),
    conLista && equipoIndependencia(equipo),
    una.clave === 'independencia' && renglonDelEquipo(),
    salidasDe(una),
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
    const ver = boton('boton-vidrio ver', 'Ver el calendario', () =>
      irASeccion('#lista-calendario'),
    );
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
    de: ['fechas', 'antes', 'pedirEquipo', 'ejercicio', 'correcciones', 'equipo', 'perdidas'],
    pintar({ fechas, correcciones }) {
      pintarAviso(fechas?.aviso ?? null);
      pintarCerrado(fechas?.legajo);
      const filas = fechas?.filas ?? [];
      ponerCuenta($('#cuenta-calendario'), filas.length, tonoDe(filas));
      pintarSeccion('#lista-calendario', filas.length > 0, () => {
        const avisa = soloVer
          ? 'Las atiende la compu que la lleva.'
          : 'Cada una avisa arriba unos días antes.';
        ponerTexto($('#fechas-nota')!, `Las fechas que no se pueden pasar. ${avisa}`);
        ponerOculto($('#calendario-ics-fila')!, !fechas?.conDias);
        pintarFormas(fechas?.legajo);
        const clave = (una: FilaDeCalendario) => una.clave;
        // El mensaje para el equipo, y quién mira, se saben después que las fechas.
        const deFuera = [hayParaElEquipo(), correcciones?.yo?.personaId];
        const puede = [auxiliarEnEquipo(), yaCerrada(), sinAcceso];
        const siempre = (una: FilaDeCalendario) => una.clave === 'independencia' && seLeeElAviso();
        const como = { clave, fila, con: [...puede, ...deFuera], siempre };
        return ponerLista($('#calendario-filas')!, filas, como, 'calendario');
      });
    },
  },
];

async function llevar(): Promise<void> {
  const decir = decirAqui($('#calendario-ics-mensaje')!);
  const hecho = await varemo
    .calendarioIcs(enEsta())
    .catch(() => ({ error: 'No se pudo armar el archivo.' }));
  if ('error' in hecho) return decir(hecho.error, { falla: true });
  if ('cancelado' in hecho) return decir('');
  const { eventos } = hecho;
  const cuantas = eventos
    ? `Listo: ${eventos === 1 ? 'una fecha' : `${eventos} fechas`}.`
    : 'Listo.';
  const donde = esMac() ? 'de la Mac o de Outlook' : 'de Outlook';
  decir(
    `${cuantas} Ábrelo para agregarlo a tu calendario ${donde}; en el de Google, en Configuración › Importar.`,
    { dura: true },
  );
}

export function iniciarFechas(): void {
  iniciarFormas();
  iniciarCerrado();
  armaAlPicar($('#calendario-ics')!, llevar);
}
