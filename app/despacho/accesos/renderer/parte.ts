// «Quién abrió cada auditoría», en la hoja de quien administra la cuenta.
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  ponerLista,
  verMas,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import type { AccesosDelDespacho } from '../comun/registros.ts';
import { renglonDe } from './renglon.ts';

const QUE_ES =
  'Quién trajo, abrió o pidió algo de cada auditoría, y cuándo, en los últimos 30 días.';
const COMO = [
  'Lo anota la nube cada vez que le da a alguien la copia de una auditoría, un papel o una decisión, y cuando alguien la abre desde su compu o su celular; también cuándo se borró la copia de quien dejó de verla. Lo mismo de la misma persona en la misma hora va en un solo renglón.',
  'Es para la confidencialidad de tus clientes: con cada quien viendo sólo lo suyo, aquí se ve quién vio qué. Lo de cada auditoría, desde su primer día, está en su sección “Quién la abrió”. Se guarda seis años, como el legajo.',
];
const NO_SE_LEYO = { error: 'No se pudo leer quién abrió cada auditoría.' };

function resumenDe(cuantas: number): string {
  if (cuantas === 0) return 'Nadie todavía';
  return cuantas === 1 ? '1 auditoría' : `${cuantas} auditorías`;
}

function filaDe({
  huella,
  titulo,
  resumen,
  renglones,
}: AccesosDelDespacho['filas'][number]): HTMLElement {
  const lista = con(
    nodo('div', 'accesos-renglones'),
    ...renglones.map(({ quien, que, cuando, desde }) =>
      renglonDe({ quien, que: [que, desde].filter(Boolean).join(' '), detalle: cuando }),
    ),
  );
  const fila = con(
    nodo('div', 'fila-lista'),
    renglonTitulo(nodo('strong', 'nombre-papel tal-cual', titulo), pastillas([{ texto: resumen }])),
    lista,
  );
  verMas(lista, `accesos-${huella}`);
  return fila;
}

export function bloqueAccesos(): Parte {
  const parte = parteHoja('Quién abrió cada auditoría', 'ojo');
  parte.hidden = true;
  async function pintar(): Promise<void> {
    const vista = await varemo.accesos().catch(() => NO_SE_LEYO);
    if (!vista) return;
    parte.hidden = false;
    if ('error' in vista) {
      leerAlHaberRed(parte, pintar);
      return ponerParte(parte, nodo('p', 'nota', vista.error));
    }
    const { filas, nota } = vista;
    resumenDeParte(parte, [{ texto: resumenDe(filas.length) }]);
    const lista = nodo('div', 'filas');
    ponerParte(
      parte,
      nodo('p', 'nota', QUE_ES),
      comoFunciona(COMO),
      nota ? nodo('p', 'nota', nota) : lista,
    );
    ponerLista(lista, filas, { clave: una => una.huella, fila: filaDe }, 'accesos-despacho');
  }
  void pintar();
  return parte;
}
