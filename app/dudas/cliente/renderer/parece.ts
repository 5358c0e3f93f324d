// Antes de mandar el correo: lo que pide y parece que ya llegó.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { nombreDeArchivo } from '../../../cimientos/piezas/comun/nombre_archivo.ts';
import { iconoEn } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { correoYaParece, revisarLoDelCorreo, type YaParece } from '../comun/parece.ts';
import type { WeeklyMail } from '../comun/ver.ts';

const CABEN = 3;
const LO_CONFIRMA = 'Lo confirma el asistente cuando lo revise.';

function aviso(hallados: readonly YaParece[], quienConfirma: string): HTMLElement {
  const n = hallados.length;
  const archivos = [...new Set(hallados.map(({ archivo }) => nombreDeArchivo(archivo) || archivo))];
  const nombres = archivos.slice(0, CABEN);
  if (archivos.length > CABEN) nombres.push(`${archivos.length - CABEN} más`);
  const titulo =
    n === 1 ? '1 de estas parece que ya llegó' : `${n} de estas parece que ya llegaron`;
  return con(
    nodo('div', 'fila-lista fila-papel'),
    iconoEn(nodo('p', 'nombre-papel', titulo), 'llego'),
    con(nodo('p', 'nota'), talCual(enumerar(nombres)), `. ${quienConfirma}`),
    con(
      nodo('div', 'bloque-botones'),
      botonPedir(n === 1 ? 'Revisarla ahora' : 'Revisarlas ahora', 'correo-parece', {
        ...revisarLoDelCorreo(hallados),
        loNuevo: 'copiar',
        pregunta: 'llegoCorreo',
        datos: { n: archivos.length },
      }),
    ),
  );
}

export function pintarParece(
  correo: WeeklyMail | undefined,
  { avance, confirmaEspera }: VisorRecord,
): void {
  const cosas = correo?.grupos.flatMap(grupo => grupo.cosas) ?? [];
  const hallados = correoYaParece(cosas, avance?.papeles ?? []);
  ponerFilas($('#correo-parece')!, hallados.length > 0 ? [hallados] : [], {
    clave: () => 'parece',
    fila: suyos => aviso(suyos, confirmaEspera ?? LO_CONFIRMA),
    con: confirmaEspera,
  });
}
