// «Cuánto puede hacer tu equipo», en la hoja «Tu equipo», y el aviso de una auditoría que no alcanza.

import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import {
  $,
  boton,
  con,
  nodo,
  parrafoConEtiqueta,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { tabla } from '../../tablero/renderer/tabla.ts';
import type { CapacityView, FilaDeCapacidad } from '../comun/vista.ts';

const AVISO = 'aviso-capacidad';
const CAPACIDAD = 'Cuánto puede hacer tu equipo';

/** Abre «Tu equipo» en esa parte. */
export const { vecinos, poner: ponerVecinosDeLaCapacidad } = vecindad<{
  abrirEquipoEn(titulo: string): unknown;
}>();
const NOTA_MESES =
  'En papeles hechos a fondo y con el asistente revisor, como van todos por ahora.';

const linea = (que: string, suyas: Parameters<typeof pastillas>[0]) =>
  con(nodo('div', 'capacidad-linea'), nodo('p', 'nota', que), pastillas(suyas));

const cajaDe = ({ titulo, chip, grupos, revisar, otra }: FilaDeCapacidad) =>
  con(
    nodo('div', 'fila-lista capacidad-fila'),
    renglonTitulo(nodo('span', 'nombre-papel tal-cual', titulo), pastillas([chip])),
    ...grupos.map(grupo => linea(grupo.que, grupo.pastillas)),
    revisar && linea('Para revisar después', revisar),
    otra && nodo('p', 'nota', 'La lleva otra compu del despacho.'),
  );

function contenido(vista: CapacityView): HTMLElement[] {
  const { resumen, alcanza, filas, aparte, meses, faltas, quienes, nota, fuente } = vista;
  return [
    parrafoConEtiqueta(alcanza ? 'nota' : 'aviso-hoja', resumen),
    ...filas.map(cajaDe),
    ...aparte.map(({ titulo, texto }) =>
      con(
        nodo('div', 'fila-lista capacidad-fila'),
        nodo('strong', 'nombre-papel tal-cual', titulo),
        nodo('p', 'nota', texto),
      ),
    ),
    ...(meses
      ? [
          comoFunciona(
            [
              tabla(
                meses.columnas,
                meses.filas.map(([mes = '', ...celdas]) => ({
                  nombre: [mes],
                  celdas: celdas.map(texto => ({ texto })),
                })),
              ),
              NOTA_MESES,
            ],
            'Cada mes',
          ),
        ]
      : []),
    ...faltas.flatMap(({ titulo, opciones }) => [
      nodo('h4', '', titulo),
      nodo('p', 'nota', 'Qué se puede hacer:'),
      con(nodo('ul', 'capacidad-opciones'), ...opciones.map(opcion => nodo('li', '', opcion))),
    ]),
    comoFunciona([quienes, nota, fuente]),
  ];
}

function pintar(parte: Parte, vista: CapacityView | { error: string } | null): void {
  if (!vista || 'error' in vista) {
    resumenDeParte(parte, [{ texto: 'No se pudo calcular', tono: 'warn' }]);
    ponerParte(parte, nodo('p', '', vista?.error ?? 'No se pudo calcular.'));
    return;
  }
  const { alcanza, caben } = vista;
  if (alcanza === null) resumenDeParte(parte, [{ texto: 'Falta elegir tu plan', tono: 'warn' }]);
  else
    resumenDeParte(parte, [
      { texto: alcanza ? '' : 'No alcanza', tono: 'falta' },
      { texto: caben ?? (alcanza ? 'Alcanza' : ''), tono: alcanza ? 'ok' : '' },
    ]);
  ponerParte(parte, ...contenido(vista));
}

/** Se calcula aparte: la hoja no la espera. */
export function bloqueCapacidad(): Parte {
  const parte = parteHoja(CAPACIDAD, 'medidor', nodo('p', 'nota', 'Calculando…'));
  parte.classList.add('capacidad');
  void varemo.capacidad().then(
    vista => pintar(parte, vista),
    () => pintar(parte, null),
  );
  return parte;
}

let texto: HTMLElement | undefined;

export const pintores: readonly Pintor[] = [
  {
    de: ['capacidad'],
    pintar({ capacidad }) {
      ponerOculto($(`#${AVISO}`)!, !capacidad);
      if (!capacidad) return;
      if (!texto) {
        texto = nodo('p');
        const ver = boton('boton-vidrio', 'Ver qué hacer', () =>
          vecinos.abrirEquipoEn?.(CAPACIDAD),
        );
        ver.id = 'ver-capacidad';
        const botones = con(nodo('div', 'aviso-botones'), ver);
        armarAviso(AVISO, 'medidor', 'No alcanza para una fecha', texto, botones);
      }
      ponerTexto(texto, capacidad.texto);
    },
  },
];
