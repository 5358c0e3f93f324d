// La hoja «Qué cambió»: las celdas de un papel corregido, para revisar sólo ésas.

import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import { papelesConEquipo } from '../../../equipo/entre_compus/renderer/papeles.ts';
import { botonRevisar } from '../../revision/renderer/hoja.ts';
import { queCambio } from '../comun/cambio.ts';
import { botonAbrirDeOtra, esDeOtraCompu } from './abrir_de_otra.ts';
import { filaDeCelda } from './celda.ts';
import { botonAbrir } from './renglon.ts';

const YA_NO = 'Ya no espera tu revisión: alguien más lo aprobó, o se está corrigiendo otra vez.';

let hoja: Hoja | undefined;

let abierto: PapelConEquipo | null = null;
let deCual: Trabajo | undefined;
/** Desde aquí se abrió la hoja en que se aprueba. */
let seRevisa = false;

/** Aprobado desde la hoja de encima, ya no hay qué revisar aquí. A quien lo está leyendo no se le quita de enfrente. */
export const pintores: readonly Pintor[] = [
  {
    de: ['avance', 'equipo'],
    pintar() {
      if (!abierto || hoja?.fondo.hidden) return;
      // Un aviso abrió otra auditoría, u otro año: ahí no se sabe de éste.
      if (visor?.trabajo !== deCual) return hoja?.cerrar();
      const { corrida, estado, primera_firma, suyo: deOtra } = abierto;
      const hoy = papelesConEquipo().find(({ corrida: una, suyo }) =>
        deOtra ? suyo?.llave === deOtra.llave : una === corrida,
      );
      // Lo que se decidió aquí de uno de otra compu todavía va en camino. A quien no lo revisaba no le cambia nada.
      const yaDecidido = deOtra?.puedo.revisar && !hoy?.suyo?.puedo.revisar;
      // La primera de dos firmas lo deja listo para el socio.
      const sigue =
        hoy?.estado === estado &&
        Boolean(hoy.primera_firma) === Boolean(primera_firma) &&
        !yaDecidido;
      if (sigue) return;
      if (seRevisa) return hoja?.cerrar();
      const dice = (hoy?.estado === 'revisado' && hoy.nota) || YA_NO;
      $('#cambio-papel-acciones')!.replaceChildren(nodo('p', 'nota', dice));
    },
  },
];

export function abrirCambioPapel(papel: PapelConEquipo): void {
  const cambio = queCambio(papel.corregido, esDeOtraCompu(papel));
  if (!cambio) return;
  abierto = papel;
  deCual = visor?.trabajo;
  const { celdas, mas, fuera, correcciones, resumen, aPeticion } = cambio;
  ponerTexto($('#cambio-papel-sub')!, nombreDeRubro(papel.rubro));
  ponerTexto($('#cambio-papel-titulo')!, `Qué cambió en “${papel.nombre}”`);
  ponerTexto($('#cambio-papel-resumen')!, resumen);
  const n = celdas.length + mas;
  ponerTexto(
    $('#cambio-papel-cuantas')!,
    n === 0 ? 'No cambió ninguna celda' : `Lo que cambió · ${n}`,
  );
  const filas = celdas.map(una =>
    filaDeCelda(una, una.fuera ? `${una.que} · fuera de lo que se corregía` : una.que),
  );
  $('#cambio-papel-lista')!.replaceChildren(
    ...filas,
    ...(mas > 0 ? [nodo('li', 'nota', `Y ${mas} más.`)] : []),
  );
  ponerOculto($('#cambio-papel-fuera')!, fuera === null);
  ponerTexto(
    $('#cambio-papel-fuera')!,
    `Lo que cambió fuera de lo que se corregía lo revisó el asistente revisor: ${fuera}`,
  );
  const lista = aPeticion ? 'Lo que se pidió' : 'Lo que encontró su revisión';
  ponerTexto($('#cambio-papel-correcciones-titulo')!, lista);
  ponerOculto($('#cambio-papel-correcciones-caja')!, correcciones.length === 0);
  $('#cambio-papel-correcciones')!.replaceChildren(...correcciones.map(una => nodo('li', '', una)));
  const revisar = botonRevisar(papel);
  seRevisa = false;
  revisar?.addEventListener('click', () => {
    seRevisa = true;
  });
  const abrir = esDeOtraCompu(papel) ? botonAbrirDeOtra(papel.suyo) : botonAbrir(papel);
  $('#cambio-papel-acciones')!.replaceChildren(abrir, ...(revisar ? [revisar] : []));
  hoja ??= hojaDe('cambio-papel');
  hoja.abrir();
}
