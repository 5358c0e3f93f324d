// «Lo que entendió alguien de fuera», «Lo que se buscó en contra» y «Lo que se supuso sin evidencia», en «Antes de firmar».

import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { armaAlPicar } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { copiarCarta } from '../../../dudas/cliente/renderer/carta.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import { filaRevisada, quienMira } from '../../piezas/renderer/fila.ts';
import type { FilaDelAbogado } from '../comun/abogado.ts';
import type { FilaDeExcelencia } from '../comun/fila.ts';
import { lleva, notaAbogado, notaLector, notaSupuestos } from '../comun/textos.ts';
import { buscarConQue, buscarEnContra, queLoLea } from './pedidos.ts';

const NOMBRES = {
  lector: 'Lo que entendió alguien de fuera',
  abogado: 'Lo que se buscó en contra',
  supuestos: 'Lo que se supuso sin evidencia',
} as const;

type Una = FilaDeExcelencia & Partial<Pick<FilaDelAbogado, 'fuente' | 'id'>> & { tipo?: string };

function fuentes({ fuente }: Una) {
  if (!fuente?.nombre) return [];
  const lugar = fuente.lugar ? `La fuente: ${fuente.lugar}` : 'La fuente';
  return [{ nombre: fuente.nombre, lugar, tono: '' as const }];
}

/** Sin nada que enseñar, se esconde entero. */
function ponerBloque<T extends Una>(
  cual: keyof typeof NOMBRES,
  suyo: { filas: readonly T[] } | null,
  nota: string,
  pide: (una: T) => Quiza<HTMLElement>,
): void {
  ponerOculto($(`#firmar-${cual}`)!, !suyo);
  if (!suyo) return;
  ponerTexto($(`#${cual}-nota`)!, nota);
  const fila = (una: T) => {
    const dicha = { ...una, titulo: una.papel, fuentes: fuentes(una) };
    const caja = filaRevisada('excelencia', NOMBRES[cual], dicha, !soloVer && pide(una));
    caja.dataset.tipo = una.tipo ?? '';
    return caja;
  };
  const clave = ({ tipo, id, rubro, papel }: T) => [tipo, id, rubro, papel].join('|');
  const como = { clave, fila, con: quienMira() };
  ponerLista($(`#${cual}-filas`)!, suyo.filas, como, `excelencia-${cual}`);
}

export const bloqueExcelencia: Bloque = {
  de: ['excelencia', 'tablero', 'correcciones', 'equipo'],
  hay: ({ excelencia }) => Boolean(excelencia),
  pintar({ excelencia, tablero }: VisorRecord) {
    const { lector = null, abogado = null, supuestos = null } = excelencia ?? {};
    // Lo que gasta le toca a quien lo pide: no a quien mira una copia, ni con el legajo cerrado.
    const cuesta = (veces?: number | null) =>
      soloVer || yaCerrada() ? null : lleva(veces, tablero);
    ponerBloque('lector', lector, notaLector(cuesta(lector?.veces)), queLoLea);
    ponerBloque('abogado', abogado, notaAbogado(cuesta(abogado?.veces)), buscarEnContra);
    ponerBloque(
      'supuestos',
      supuestos,
      notaSupuestos(supuestos?.abiertos ?? 0, supuestos?.sinComo ?? 0),
      buscarConQue,
    );
  },
};

const mensaje = () => $('#supuestos-mensaje')!;
const markdown = () => visor?.excelencia?.supuestos?.markdown ?? '';

async function copiar(): Promise<void> {
  const suyo = markdown();
  if (!suyo) return;
  const si = await copiarCarta(suyo);
  decirAqui(mensaje())(si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
}

async function aWord(): Promise<void> {
  const { trabajo, ejercicio } = enCual();
  await enWord(mensaje(), () => varemo.supuestosEnWord({ trabajo, ejercicio }), {
    nombre: NOMBRES.supuestos,
    texto: markdown(),
  });
}

export function iniciarExcelencia(): void {
  $('#supuestos-copiar')!.addEventListener('click', () => void copiar());
  armaAlPicar($('#supuestos-word')!, aWord);
}
