// Los colores de los botones: lo secundario en azul bajito, lo que quita en rojo, ninguno blanco y uno
// principal en cada caja.
import { esBlanco, faltaSecundario, fondoDe, HOJA, PARA_LEER, rgba } from '../botones_foto.ts';
import {
  caja,
  conCaja,
  crearSeVe,
  distintos,
  ESCONDIDO,
  hayTexto,
  idDe,
  nombre,
  px,
  todos,
} from './visto.ts';

const PRINCIPAL = '.boton-acento, .boton-principal';
/** Botones que no se leen como un botón suelto: tienen su propia forma. */
const CON_SU_FORMA = `.boton-vidrio, .boton-texto, ${PRINCIPAL}, .glass, .redondo, .segmento button,
  .riel button, .stepper button, .chip-conversacion, .opcion-menu, .liga,
  .papel, .plegable-boton, .boton-leyes, .auditoria, .cal-dia, .cal-paso, .rubro, .campo-fecha, .enviar,
  .adjuntar, .copiar, .termino, .sub-boton, [class*="fila"], [role="tab"], [role="radio"]`;
const CAJAS = `.hoja-acciones, .hoja-pie, .leyes-bloque, .pregunta, .aviso-de-la-compu, .fila-lista, .papel,
  .persona-fila, .aviso`;

const DICE_QUE_QUITA = /^(?:Quitar|Borrar|Eliminar|Descartar)(?!\p{L})/u;

/** Lo que en una hoja no es una fila de botones, sino una frase con los suyos o algo que se escoge. */
const NO_ES_FILA = `.hoja-cabeza, .aprobar-no-cuadra, .contra-paginas, .segmento, .mensajes, .pregunta, .como-cuerpo, summary, h3`;
const SIN_FILA = `.redondo, .chico, .liga, [aria-pressed], ${PARA_LEER}`;
/** Una fila que acaba antes de su orilla por más que esto se quedó a la izquierda. */
const HOLGURA = 2;

function aLaIzquierda(): string[] {
  const filas = new Set(
    todos('.hoja-fondo:not([hidden]) button')
      .filter(b => conCaja(b) && !b.closest(NO_ES_FILA) && !b.matches(SIN_FILA))
      .map(b => b.parentElement!),
  );
  return [...filas].flatMap(fila => {
    const suyos = todos(':scope > button', fila).filter(b => conCaja(b) && !b.matches(SIN_FILA));
    if (fila.matches('p, li, label') || suyos.length === 0) return [];
    const orilla = caja(fila).right - px(getComputedStyle(fila).paddingRight);
    // Lo que lleva el principal va a su lado.
    const juntos = [...suyos, ...todos(':scope > .lleva', fila)];
    const falta = Math.round(orilla - Math.max(...juntos.map(b => caja(b).right)));
    const principal = suyos.findIndex(b => b.matches('.boton-acento'));
    const dicen = `${suyos.map(nombre).join(' | ')} (#${idDe(fila)})`;
    return [
      ...(falta > HOLGURA ? [`a ${falta} px de la derecha: ${dicen}`] : []),
      ...(principal >= 0 && principal < suyos.length - 1
        ? [`el principal no va al último: ${dicen}`]
        : []),
    ];
  });
}

/** El principal que va junto a otro se pinta como secundario. */
const estaLleno = (boton: Element): boolean =>
  (rgba(getComputedStyle(boton).backgroundImage)?.a ?? 1) > 0.5;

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
      const quita = boton.matches('.peligro') || DICE_QUE_QUITA.test(nombre(boton));
      const falta = faltaSecundario(color, hoja, quita);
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
      const principales = todos(PRINCIPAL, caja).filter(b => seVe(b) && estaLleno(b));
      if (principales.length < 2) return [];
      const titulo = nombre(caja.querySelector('h2, h3, strong, b') ?? caja);
      return [`más de un principal en «${titulo}»: ${principales.map(nombre).join(', ')}`];
    });

  return distintos([...secundarios, ...blancos, ...deMas, ...aLaIzquierda()]);
}
