// «Del SAT», en el panel: en qué va lo que se baja del SAT de esta auditoría.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { alPintarVisor, type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { resumen } from '../comun/resumen.ts';
import { acaboSinVerse, vaciarContrasena } from './efirma.ts';
import { acabar, alCambiarSat, avanzar, olvidar, sat, seSabe } from './estado.ts';
import { abrirSat, hojaSatAbierta, iniciarHojaSat, pintarHojaSat, preguntarSat } from './hoja.ts';

/** De cuál auditoría es lo que se sabe. */
let deCual: string | null = null;

function pintar(): void {
  const { chip, texto, nota, comparar, seguir, reintentar } = resumen(sat, yaCerrada());
  // Lo que sólo sigue no pide nada: no lleva color.
  const tono = (chip.tono === 'azul' ? '' : chip.tono) as Parameters<typeof ponerCuenta>[2];
  ponerCuenta($('#cuenta-sat'), chip.texto, tono);
  // Lo que se baja es para compararlo: con el legajo cerrado ya no se empieza ni se sigue, y queda lo que se halló.
  const nadaQueLeer = !(comparar || sat?.corriendo);
  // Mientras no conteste no se sabe si ya se bajó: no se ofrece hacerlo otra vez.
  const seVe = visor !== null && seSabe && !soloVer && !(nadaQueLeer && yaCerrada());
  pintarSeccion('#lista-sat', seVe, () => {
    ponerTexto($('#sat-texto')!, texto);
    ponerTexto($('#sat-nota')!, nota);
    ponerOculto($('#sat-nota')!, !nota);
    const sigue = seguir || reintentar ? 'Seguir' : 'Bajar del SAT';
    const rotulo = sat?.corriendo ? 'Ver cómo va' : comparar ? 'Ver lo que se encontró' : sigue;
    ponerTexto($('#sat-abrir')!, rotulo);
  });
  if (hojaSatAbierta()) pintarHojaSat();
}

export const pintores: readonly Pintor[] = [
  {
    de: ['empresa', 'ejercicio', 'fechas'],
    pintar({ trabajo, ejercicio }) {
      // Lo baja la compu que la lleva, y aquí no se sabe cómo va.
      const cual = soloVer ? deCual : JSON.stringify([trabajo, ejercicio]);
      if (cual !== deCual) {
        deCual = cual;
        olvidar();
        vaciarContrasena();
      }
      // Si no se pudo saber, se pregunta otra vez.
      if (!soloVer && !seSabe) void preguntarSat();
      pintar();
    },
  },
];

export function iniciarSat(): void {
  iniciarHojaSat();
  alCambiarSat(pintar);
  alPintarVisor(ahora => {
    if (ahora) return;
    deCual = null;
    vaciarContrasena();
  });
  $('#sat-abrir')!.addEventListener('click', abrirSat);
  varemo.alSatAvance(avanzar);
  varemo.alSatFin(nuevo => {
    acaboSinVerse(nuevo);
    acabar(nuevo);
  });
}
