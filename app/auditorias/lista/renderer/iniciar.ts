// Enciende la lista de auditorías de la barra lateral.

import type { Resultado } from '../../../cimientos/buscar/renderer/fuentes.ts';
import { alEntrarEn, mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import type { RenglonDeAuditoria } from '../../../cimientos/nucleo/comun/registros.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { alPintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { iniciarAlta } from './alta/iniciar.ts';
import { elegirAuditoria } from './cambio.ts';
import { iniciarFalla } from './falla.ts';
import {
  abrirArchivadas,
  enElDespacho,
  marcarLaQueSeVe,
  pintarAuditorias,
  ultimaLista,
} from './lista.ts';
import { detalleDe } from './renglon.ts';
import { iniciarRenombrar } from './renombrar.ts';
import { iniciarCarpetaDeTrabajo } from './trabajo.ts';

function alElegir(una: RenglonDeAuditoria): void {
  const abierta = una.trabajo === ultimaLista.actual;
  void elegirAuditoria(una, abierta && !enElDespacho(), abierta);
}

/** Las de esta compu; la que no se encuentra lleva a donde se busca. */
export async function auditoriasParaBuscar(): Promise<Resultado[]> {
  const { auditorias } = await varemo.auditorias();
  return auditorias.map(una => ({
    titulo: una.empresa,
    detalle: `${detalleDe(una)}${una.existe ? ' · en esta compu' : ''}`,
    // A la que le cambiaron el nombre también se le busca por el que tenía.
    extra: [una.ejercicio, una.identidad].filter(Boolean).join('\n'),
    ir: () => alElegir(una),
  }));
}

/** La que está abierta, si su carpeta se deja leer. */
function abiertaSana(): string | null {
  const { actual, auditorias } = ultimaLista;
  return (
    auditorias.find(una => una.trabajo === actual && una.existe && !una.falla)?.trabajo ?? null
  );
}

async function alCambiar(): Promise<void> {
  const antes = abiertaSana();
  await pintarAuditorias();
  // En cuanto su carpeta contesta, la abierta y su asistente vuelven solos.
  if (antes === null && abiertaSana() !== null && vistaActual === 'asistente') mostrar('asistente');
}

export function iniciarAuditorias(): void {
  let antes: string | undefined;
  alPintarVisor(visor => {
    if (soloVer || !visor || visor.trabajo === antes) return;
    antes = visor.trabajo;
    marcarLaQueSeVe(visor.trabajo);
  });
  const archivadas = $('#archivadas-boton')!;
  archivadas.addEventListener('click', () => abrirArchivadas(archivadas.ariaExpanded !== 'true'));
  iniciarCarpetaDeTrabajo();
  iniciarAlta();
  iniciarFalla();
  iniciarRenombrar();
  alEntrarEn('asistente', pintarAuditorias);
  varemo.alAuditorias(alCambiar);
}
