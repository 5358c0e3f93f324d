// Antes de mandar el correo: lo que pide y parece que ya llegó.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { nombreDeArchivo } from '../../../cimientos/piezas/comun/nombre_archivo.ts';
import { iconoEn } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import { papelesConEquipo } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { loConfirma } from '../../../fila/rutina/renderer/panel.ts';
import { irASuRenglon } from '../../../papeles/lista/renderer/en_su_lista.ts';
import { correoYaParece, revisarLoDelCorreo, type YaParece } from '../comun/parece.ts';
import type { WeeklyMail } from '../comun/ver.ts';

/**
 * Up to three distinct file names are spelled out; with five files the notice names three and adds
 * “2 más”.
 */
const CABEN = 3;

/** A un auxiliar, o si ya se le pidió, no se le ofrece pedírselo. */
function enSuCompu(papeles: readonly PapelConEquipo[]): string {
  // One paper that can be asked for is enough to add the hint. A paper without `suyo` counts as
  // one that cannot.
  const sePide = papeles.some(({ suyo }) => suyo?.puedo.llego);
  return `Lo confirma el asistente de la compu que tiene el papel${sePide ? ': pídeselo en “Les falta”' : ''}.`;
}

/**
 * Sums up the whole batch in one row. The ending depends on `deAqui`: if something is left there,
 * the button asks the assistant to check it; if not, it leads to the first find's row in “Les
 * falta”.
 */
function aviso(hallados: readonly YaParece[]): HTMLElement {
  const n = hallados.length;
  // A file that matches two requests is named once, and its raw value stands in when no name can
  // be taken from it.
  const archivos = [...new Set(hallados.map(({ archivo }) => nombreDeArchivo(archivo) || archivo))];
  const nombres = archivos.slice(0, CABEN);
  if (archivos.length > CABEN) nombres.push(`${archivos.length - CABEN} más`);
  // Keeps in each find the papers without `suyo` and drops a find left with none. The title still
  // counts all the finds, so it can say 3 while the button speaks of one.
  const deAqui = hallados.flatMap(uno => {
    const papeles = uno.papeles.filter(papel => !(papel as PapelConEquipo).suyo);
    return papeles.length > 0 ? [{ ...uno, papeles }] : [];
  });
  const titulo =
    n === 1 ? '1 de estas parece que ya llegó' : `${n} de estas parece que ya llegaron`;
  return con(
    nodo('div', 'fila-lista fila-papel'),
    iconoEn(nodo('p', 'nombre-papel', titulo), 'llego'),
    con(
      nodo('p', 'nota'),
      talCual(enumerar(nombres)),
      `. ${deAqui.length > 0 ? loConfirma() : enSuCompu(hallados.flatMap(({ papeles }) => papeles))}`,
    ),
    con(
      nodo('div', 'bloque-botones'),
      deAqui.length > 0
        ? botonPedir(
            deAqui.length === 1 ? 'Revisarla ahora' : 'Revisarlas ahora',
            'correo-parece',
            {
              ...revisarLoDelCorreo(deAqui),
              loNuevo: 'copiar',
              pregunta: 'llegoCorreo',
              datos: { n: new Set(deAqui.map(({ archivo }) => archivo)).size },
            },
          )
        : boton('boton-vidrio', `${n === 1 ? 'Verla' : 'Verlas'} en “Les falta”`, () =>
            irASuRenglon('#lista-falta', hallados[0]!.papeles[0]!),
          ),
    ),
  );
}

export function pintarParece(correo: WeeklyMail | undefined): void {
  const cosas = correo?.grupos.flatMap(grupo => grupo.cosas) ?? [];
  const hallados = soloVer ? [] : correoYaParece(cosas, papelesConEquipo());
  // The whole list goes in as a single item, which is why the key is fixed and `aviso` receives an
  // array. With no finds there is no item, and the notice goes away.
  ponerFilas($('#correo-parece')!, hallados.length > 0 ? [hallados] : [], {
    clave: () => 'parece',
    fila: aviso,
    con: loConfirma(),
  });
}
