// Un botón que ahora no puede actuar no se queda mudo: se ve apagado y, al picarlo, dice por qué.
//
//   apagar(boton, ocupado && { titulo: 'Hacerlo', estado: 'Espera a que termine el asistente.' });
import { sobra } from './dobleclic.ts';
import { abrirGlobo, globoAbiertoDe, razonDe, refrescarGlobo } from './globo.ts';
import type { ConGlobo, Globo } from './que_dice.ts';

/** Apaga un botón con su razón, o lo prende si no hay razón. */
export function apagar(boton: ConGlobo, globo?: Globo | null | false): void {
  boton.globo = globo || null;
  if (globo) {
    boton.ariaDisabled = 'true';
    boton.title = globo.estado ?? '';
  } else {
    boton.removeAttribute('aria-disabled');
    boton.removeAttribute('title');
  }
  // Cuando quien lo pinta haya acabado con él.
  if (globoAbiertoDe() === boton) queueMicrotask(refrescarGlobo);
}

/** Va antes que los clics de cualquier botón. */
export function montarApagados(): void {
  document.addEventListener(
    'click',
    clic => {
      const boton = (clic.target as Element).closest<ConGlobo>('button[aria-disabled="true"]');
      if (!boton) return;
      clic.preventDefault();
      clic.stopPropagation();
      // El segundo clic de un doble clic no cierra lo que abrió el primero.
      if (boton.globo && !sobra(clic)) abrirGlobo(boton, razonDe(boton) ?? boton.globo);
    },
    true,
  );
}
