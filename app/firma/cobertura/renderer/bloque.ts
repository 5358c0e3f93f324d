// Las cuentas importantes del año, arriba en «Antes de firmar»: cada una cubierta o con su hueco.

import { pintarPide } from '../../../asistente/chat/renderer/pedidos/fila.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { armaAlPicar } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { copiarCarta } from '../../../dudas/cliente/renderer/carta.ts';
import { algoLoDetiene } from '../../antes/comun/ver.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import { type CuentaEnElPanel, enElPanel, filaDeCuenta, papelesDeCuentas } from './cuenta.ts';

/** Cuántas están cubiertas, junto al título: se ve también con la sección cerrada. */
export function contarCuentas({ antes, cobertura }: VisorRecord): void {
  const { total = 0, conHueco = 0 } = cobertura ?? {};
  const cuantas = total > 0 ? `${conComas(total - conHueco)}/${conComas(total)}` : '';
  const falta = conHueco > 0 || algoLoDetiene(antes);
  ponerCuenta($('#cuenta-firmar'), cuantas, total === 0 ? '' : falta ? 'warn' : 'ok');
  // A quién le toca decidir las visitas pudo cambiar.
  pintarPide();
}

export const bloqueCobertura: Bloque = {
  de: [
    'cobertura',
    'avance',
    'visitas',
    'tablero',
    'equipo',
    'correcciones',
    'fechas',
    'auditable',
  ],
  hay: ({ cobertura }) => Boolean(cobertura && (cobertura.total > 0 || cobertura.sinVisitas)),
  pintar(registro) {
    const { cobertura } = registro;
    ponerTexto($('#firmar-resumen')!, cobertura?.texto ?? '');
    ponerOculto($('#firmar-resumen')!, !cobertura?.texto);
    ponerOculto($('#firmar-sin-visitas')!, !cobertura?.sinVisitas || yaCerrada());
    // Sin lista no hay qué llevarse.
    ponerOculto($('#firmar-llevar')!, !cobertura?.markdown);
    const papelesDe = papelesDeCuentas(registro);
    const cuentas = (cobertura?.cuentas ?? []).map(una => enElPanel(una, papelesDe(una), registro));
    const clave = ({ cuenta, rubro }: CuentaEnElPanel) => `${rubro}|${cuenta}`;
    const como = { clave, fila: filaDeCuenta, con: Boolean(soloVer) };
    ponerLista($('#firmar-filas')!, cuentas, como, 'firmar');
  },
};

const mensaje = () => $('#firmar-mensaje')!;

async function copiar(): Promise<void> {
  const markdown = visor?.cobertura?.markdown;
  if (!markdown) return;
  const si = await copiarCarta(markdown);
  decirAqui(mensaje())(si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
}

async function aWord(): Promise<void> {
  const en = enCual();
  const texto = visor?.cobertura?.markdown;
  await enWord(mensaje(), () => varemo.coberturaEnWord(en), { nombre: 'Antes de firmar', texto });
}

export function iniciarCobertura(): void {
  $('#firmar-copiar')!.addEventListener('click', () => void copiar());
  armaAlPicar($('#firmar-word')!, aWord);
}
