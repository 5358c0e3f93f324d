// Los textos de las secciones del panel: ninguno largo sin cortar, ninguno fuera de su caja, y cada
// etiqueta en el renglón de su texto.
import { caja, conCaja, distintos, esTexto, hayTexto, idDe, PLEGADO, px, todos } from './visto.ts';

const CUERPOS = '#visor .plegable-cuerpo';
const SIN_MEDIR = `[hidden], table, pre, .cortado, .como-cuerpo, .chip, ${PLEGADO}`;

const clases = (e: Element) => [e.localName, ...e.classList].join('.');
const textosPropios = (e: Element) => [...e.childNodes].filter(n => esTexto(n) && hayTexto(n));

export function largosSinCortar(): string[] {
  return distintos(
    todos(`:is(${CUERPOS}) *`).flatMap(elemento => {
      const propio = textosPropios(elemento)
        .map(n => n.textContent)
        .join('')
        .trim();
      if (propio.length < 60 || !conCaja(elemento) || elemento.closest(SIN_MEDIR)) return [];
      const renglon = px(getComputedStyle(elemento).lineHeight) || 20;
      const n = Math.round(caja(elemento).height / renglon);
      return n > 5 ? [`${n} renglones en #${idDe(elemento)} (${clases(elemento)})`] : [];
    }),
  );
}

/** Un botón sin fondo se alinea por su letra: lo que la rodea no se ve. */
function aireQueNoSeVe(elemento: Element) {
  const { backgroundColor, backgroundImage, paddingLeft, paddingRight } =
    getComputedStyle(elemento);
  const seVe = backgroundColor !== 'rgba(0, 0, 0, 0)' || backgroundImage !== 'none';
  return seVe ? { left: 0, right: 0 } : { left: px(paddingLeft), right: px(paddingRight) };
}

export function seSaleDeSuCaja(): string[] {
  return distintos(
    todos(CUERPOS)
      .filter(conCaja)
      .flatMap(cuerpo => {
        const { paddingLeft, paddingRight } = getComputedStyle(cuerpo);
        const izquierda = caja(cuerpo).left + px(paddingLeft) - 1;
        const derecha = caja(cuerpo).right - px(paddingRight) + 1;
        return todos('*', cuerpo).flatMap(elemento => {
          const dice = textosPropios(elemento).length > 0 || elemento.matches('button');
          if (!dice || elemento.closest('[hidden], table')) return [];
          const { left, right, width } = caja(elemento);
          const aire = aireQueNoSeVe(elemento);
          const pasa = Math.max(izquierda - left - aire.left, right - aire.right - derecha);
          const texto = (elemento.textContent ?? '').trim().slice(0, 30);
          return width > 0 && pasa > 0
            ? [`#${idDe(elemento)} (${clases(elemento)}: ${texto}; se pasa ${Math.round(pasa)} px)`]
            : [];
        });
      }),
  );
}

export function etiquetasJunto(
  selector: string,
): { etiqueta: string; suya: boolean; junto: boolean }[] {
  return todos(selector).flatMap(etiqueta => {
    const sigue = etiqueta.nextSibling;
    if (!conCaja(etiqueta) || !sigue || !esTexto(sigue) || !hayTexto(sigue)) return [];
    const letra = document.createRange();
    const primera = sigue.data.search(/\S/);
    letra.setStart(sigue, primera);
    letra.setEnd(sigue, primera + 1);
    const { top, left } = letra.getBoundingClientRect();
    const suya = caja(etiqueta);
    return [
      {
        etiqueta: etiqueta.textContent ?? '',
        suya: etiqueta.matches('.etiqueta-renglon'),
        junto: Math.abs(top - suya.top) < 0.6 * suya.height && left >= suya.right - 2,
      },
    ];
  });
}
