// «Lo tuyo»: los pasos del papel de la persona. Cada botón la lleva al lugar de verdad.

import { entrarALaAuditoria } from '../../../cimientos/marco/renderer/despacho.ts';
import { mostrar } from '../../../cimientos/marco/renderer/vistas.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { vecinosDeLaEntrada } from '../../entrada/renderer/vecinos.ts';
import type { LoTuyoState, ModoDeLoTuyo, PasoTuyo } from '../comun/estado.ts';
import { alCambiarGuia, guia, leerGuia, marcarGuia } from './estado.ts';
import { llevarA } from './lugares.ts';
import { botonDelPaso, renglonDePaso } from './paso.ts';

type Textos = Readonly<Record<ModoDeLoTuyo, readonly [todas: string, suyas: string]>>;

const EN_LAS_SUYAS =
  'Lo que haces en tus auditorías. Cada botón te lleva ahí, en la que tienes abierta.';
const NOTAS: Textos = {
  socio: [
    'Lo que haces en las auditorías del despacho, aunque las lleve otra compu. Cada botón te lleva ahí.',
    'Lo que haces en tus auditorías, aunque las lleve otra compu. Cada botón te lleva ahí.',
  ],
  encargado: [EN_LAS_SUYAS, EN_LAS_SUYAS],
  juntos: [
    'Lo que haces en tus auditorías y en las de todo el despacho. Cada botón te lleva ahí.',
    'Lo que haces en tus auditorías y en las que te tocan de otras compus. Cada botón te lleva ahí.',
  ],
};

const LLEVARLAS =
  'Cómo llevar tus auditorías, en unos pasos: contestar, pedirle al cliente y aprobar.';
const EN_LA_CUENTA: Textos = {
  socio: [
    'Cómo ver y decidir lo de todas las auditorías del despacho, en unos pasos.',
    'Cómo ver y decidir lo de tus auditorías, aunque las lleve otra compu, en unos pasos.',
  ],
  encargado: [LLEVARLAS, LLEVARLAS],
  juntos: [
    'Cómo llevar tus auditorías y ver las de todo el despacho, en unos pasos.',
    'Cómo llevar tus auditorías y ver las que te tocan de otras compus, en unos pasos.',
  ],
};

const segunVe = (textos: Textos, { modo, todas }: LoTuyoState) => textos[modo][todas ? 0 : 1];

export const notaDeLoTuyo = (tuyo: LoTuyoState): string => segunVe(NOTAS, tuyo);

function hacer({ de, id }: PasoTuyo): void {
  void marcarGuia({ [de]: { visto: id } });
  if (de === 'socio') {
    vecinosDeLaEntrada.irALoDelSocio?.(id);
    return;
  }
  entrarALaAuditoria();
  llevarA(id);
}

export function pintarTuyo({ pasos }: LoTuyoState): void {
  ponerFilas(
    $('#guia-pasos')!,
    pasos.map((paso, i) => ({ paso, numero: i + 1, detalle: paso.texto })),
    {
      clave: ({ paso }) => `${paso.de}:${paso.id}`,
      fila: renglon => {
        const { id, de, boton: texto } = renglon.paso;
        return renglonDePaso(renglon, {
          botones: [botonDelPaso(renglon.paso, texto!, () => hacer(renglon.paso))],
          alSaltar: () => marcarGuia({ [de]: { saltar: id } }),
        });
      },
    },
  );
}

/** Los pasos, en la hoja «Tu cuenta» que está abierta: ahí mismo la persona puede cambiar de papel. */
let enLaCuenta: { parte: Parte; nota: HTMLElement } | null = null;

function pintarEnLaCuenta(): void {
  if (!enLaCuenta) return;
  const { parte, nota } = enLaCuenta;
  const tuyo = guia.actual?.tuyo;
  ponerOculto(parte, !tuyo);
  if (!tuyo) return;
  const { titulo, completo, hechos, total } = tuyo;
  ponerTexto(parte.querySelector('h3')!, titulo);
  ponerTexto(nota, segunVe(EN_LA_CUENTA, tuyo));
  resumenDeParte(parte, [
    completo ? { texto: 'Ya lo conoces', tono: 'ok' } : { texto: `${hechos} de ${total}` },
  ]);
}
alCambiarGuia(pintarEnLaCuenta);

/** Los pasos, para repasarlos desde «Tu cuenta»: los del papel que la nube le acaba de dar. */
export function bloqueDeLosPasos(): HTMLElement {
  const nota = nodo('p', 'nota');
  const ver = boton('boton-vidrio', 'Ver los pasos', () => {
    pilaHojas.cerrarTodas();
    guia.modo = guia.actual?.tuyo?.modo ?? 'inicio';
    mostrar('guia');
  });
  ver.id = 'ver-los-pasos';
  const parte = parteHoja('', 'pasos', nota, botonesJuntos('bloque-botones', ver));
  enLaCuenta = { parte, nota };
  pintarEnLaCuenta();
  void leerGuia();
  return parte;
}
