// Los colores de los botones: lo secundario en azul bajito, lo que quita en rojo, ninguno blanco y uno
// principal en cada caja.
import { esBlanco, faltaSecundario, fondoDe, HOJA, PARA_LEER, rgba } from '../botones_foto.ts';
import { crearSeVe, distintos, ESCONDIDO, hayTexto, nombre, todos } from './visto.ts';

const PRINCIPAL = '.boton-acento, .boton-principal';
/** Botones que no se leen como un botón suelto: tienen su propia forma. */
const CON_SU_FORMA = `.boton-vidrio, .boton-texto, ${PRINCIPAL}, .glass, .redondo, .segmento button,
  .riel button, .stepper button, .chip-conversacion, .opcion-ley, .opcion-menu, .enlace-archivo, .liga,
  .papel, .plegable-boton, .boton-leyes, .auditoria, .cal-dia, .cal-paso, .rubro, .campo-fecha, .enviar,
  .adjuntar, .copiar, .termino, .sub-boton, .tocable, [class*="fila"], [role="tab"], [role="radio"]`;
const CAJAS = `.hoja-acciones, .hoja-pie, .leyes-bloque, .pregunta, .confirmar-cuenta,
  .aviso-de-la-compu`;

export function botones(): string[] {
  const hoja = document.querySelector('.app')?.matches('.dark') ? HOJA.oscura : HOJA.clara;
  const seVe = crearSeVe(`${ESCONDIDO}, details:not([open]) > .como-cuerpo`);
  const fondo = (boton: Element) => {
    const { backgroundColor, backgroundImage } = getComputedStyle(boton);
    return {
      color: fondoDe(backgroundColor, backgroundImage, hoja),
      seNota: (rgba(backgroundColor)?.a ?? 0) >= 0.3 || backgroundImage !== 'none',
    };
  };

  const secundarios = todos('.boton-vidrio:not(.glass), .boton-texto:not(.liga)')
    .filter(b => !b.matches(PARA_LEER) && !b.closest('td, th') && seVe(b))
    .flatMap(boton => {
      const { color } = fondo(boton);
      const falta = faltaSecundario(color, hoja, boton.matches('.peligro'));
      const visto = [color.r, color.g, color.b].map(Math.round).join(',');
      return falta ? [`${falta}: «${nombre(boton)}» (${visto})`] : [];
    });

  const blancos = todos('button')
    .filter(b => !b.matches(CON_SU_FORMA) && hayTexto(b) && seVe(b))
    .filter(boton => {
      const { color, seNota } = fondo(boton);
      return seNota && esBlanco(color);
    })
    .map(boton => `un botón blanco: «${nombre(boton)}»`);

  const deMas = todos(CAJAS)
    .filter(seVe)
    .flatMap(caja => {
      const principales = todos(PRINCIPAL, caja).filter(seVe);
      if (principales.length < 2) return [];
      const titulo = nombre(caja.querySelector('h2, h3, strong, b') ?? caja);
      return [`más de un principal en «${titulo}»: ${principales.map(nombre).join(', ')}`];
    });

  return distintos([...secundarios, ...blancos, ...deMas]);
}
