// Lo primero de una auditoría: prepararla. Con papeles ya en marcha, un aviso dice que falta cerrarla.

import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $, con, nodo } from '../piezas/nodo.ts';
import { armarAviso } from './avisos.ts';
import type { Pintor } from './visor.ts';

const TEXTOS = {
  pendiente: {
    titulo: 'Primero, preparar la auditoría',
    texto:
      'Varemo revisa el legajo y las carpetas, te propone los rubros y arma la ficha de la empresa y la guía de fuentes del ejercicio. Te pregunta sólo lo que falte.',
  },
  en_curso: {
    titulo: 'Preparando la auditoría',
    texto:
      'Varemo está revisando el legajo y las carpetas. Si necesita algo, te lo pregunta en el asistente.',
  },
  lista: {
    titulo: 'La auditoría está preparada',
    texto:
      'Escoge con el asistente los rubros con los que quieres empezar; si no sabes cuáles, te los propone con su porqué.',
  },
} as const;

const AVISO = 'aviso-preparacion';
let texto: HTMLElement | undefined;

export const pintores: readonly Pintor[] = [
  {
    de: ['ejercicio', 'avance'],
    pintar({ ejercicio, avance, sinLeer }) {
      const { estado = 'pendiente', nota } = avance?.preparacion ?? {};
      const hayPapeles = Boolean(avance?.papeles.length);
      // Un avance que no se pudo leer no es una auditoría por preparar.
      const sinSaber = sinLeer.includes('avance');
      ponerOculto($('#visor-preparar')!, !ejercicio || hayPapeles || sinSaber);
      const dice = TEXTOS[estado] ?? TEXTOS.pendiente;
      ponerTexto($('#preparar-titulo')!, dice.titulo);
      ponerTexto($('#preparar-texto')!, (estado === 'en_curso' && nota) || dice.texto);
      ponerOculto($('#preparar-auditoria')!, estado !== 'pendiente');

      const sigue = hayPapeles && estado !== 'lista';
      ponerOculto($(`#${AVISO}`)!, !sigue);
      if (!sigue) return;
      if (!texto) {
        texto = nodo('p');
        const despues = nodo(
          'p',
          'nota',
          'Al cerrarla aparecen la rutina del día y “Revisar lo nuevo”.',
        );
        const cerrar = $('#cerrar-preparacion')!;
        const botones = con(nodo('div', 'aviso-botones'), cerrar);
        armarAviso(AVISO, 'preparar', 'La preparación sigue en curso', texto, despues, botones);
      }
      const suya = nota ? ` ${nota.replace(/\.?\s*$/, '.')}` : '';
      ponerTexto(texto, `La preparación sigue en curso.${suya}`);
    },
  },
];
