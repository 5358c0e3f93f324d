// La regla general que una revisión le propone a quien hace Varemo: sale sola, un día después de que alguien la tuvo aquí a la
// vista, con el botón que la deja aquí.
import { alDecirQueSi, enEsta, laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { verYa } from '../../../cimientos/panel/renderer/visor.ts';
import { boton, con, negritas, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { seQuedaAqui } from '../comun/leer.ts';

/** Lo que pasa de largo al recorrer la lista nadie lo ve. */
const SE_ALCANZA_A_VER = 1500;
const ENTRE_MIRADAS = 250;

interface PorVer {
  regla: HTMLElement;
  dejarla: HTMLElement;
  /** De cada renglón y del botón, desde cuándo se ve, y cuáles ya se vieron: pueden no caber juntos en la ventana. */
  desde: Map<number, number>;
  vistas: Set<number>;
  /** Cuántos eran: con otra letra son otros. */
  eran: number;
  seVio: () => void;
}

const porVer = new Set<PorVer>();
/** Las que esta página ya dijo que se vieron, como estaban escritas. */
const dichas = new Set<string>();

/** Ni recorrida, ni cortada, ni con otra hoja encima. */
const descubierta = (suya: HTMLElement, { left, right, top, bottom, width }: DOMRect): boolean =>
  width > 0 &&
  [left + 1, (left + right) / 2, right - 1].every(x =>
    suya.contains(document.elementFromPoint(x, (top + bottom) / 2)),
  );

function mirar(una: PorVer, ahora: number): void {
  const { regla, dejarla, desde, vistas } = una;
  const partes = [
    ...[...regla.getClientRects()].map(renglon => descubierta(regla, renglon)),
    descubierta(dejarla, dejarla.getBoundingClientRect()),
  ];
  if (una.eran !== partes.length) {
    desde.clear();
    vistas.clear();
    una.eran = partes.length;
  }
  partes.forEach((seVe, cual) => {
    if (!seVe) desde.delete(cual);
    else if (!desde.has(cual)) desde.set(cual, ahora);
    else if (ahora - desde.get(cual)! >= SE_ALCANZA_A_VER) vistas.add(cual);
  });
  if (!partes.every((_, cual) => vistas.has(cual))) return;
  porVer.delete(una);
  una.seVio();
}

let sigue = 0;
/** Sólo cuando alguien mueve el ratón, recorre o teclea en esta ventana: abierta y sola, nadie la ve. */
function alguienLaUsa({ timeStamp }: Event): void {
  if (porVer.size === 0 || timeStamp < sigue || !document.hasFocus()) return;
  sigue = timeStamp + ENTRE_MIRADAS;
  for (const una of porVer)
    if (una.regla.isConnected) mirar(una, timeStamp);
    else porVer.delete(una);
}

export function iniciarReglas(): void {
  for (const uso of ['pointermove', 'pointerdown', 'wheel', 'keydown'])
    document.addEventListener(uso, alguienLaUsa, { capture: true, passive: true });
}

/** La regla, como está escrita, y el botón que la deja aquí; la pregunta sale en su renglón. */
export function reglaQueSale(
  id: string,
  escrita: string,
  cont: HTMLElement,
  reemplaza: HTMLElement,
): [regla: HTMLElement, dejarla: HTMLElement] {
  const trabajo = laQueSeVe();
  const cual = `${trabajo}|${id}|${escrita}`;
  const regla = talCual(escrita);
  const dejarla = conPregunta(boton('boton-vidrio', 'Dejarla aquí'), `regla:${id}`, () => ({
    cont,
    reemplaza,
    q: {
      pregunta: '¿Dejar aquí esa regla?',
      texto: 'No se le manda a quien hace Varemo. En tu auditoría no cambia nada.',
      boton: 'Dejarla aquí',
    },
    alSi: async () => {
      const suyo = enEsta();
      await alDecirQueSi(varemo.dejarLaRegla({ ...suyo, id }), 'anotar');
      verYa(suyo.trabajo, 'mejoras', todas =>
        todas.map(una => {
          if (una.id !== id || una.deOtra) return una;
          const { regla: _, ...queda } = una;
          return { ...queda, reglaEstado: seQuedaAqui(suyo.quien) };
        }),
      );
    },
  }));
  const seVio = () => {
    dichas.add(cual);
    void varemo
      .seVioLaRegla({ trabajo, id, regla: escrita })
      .then(dicho => 'error' in dicho && dichas.delete(cual))
      .catch(() => dichas.delete(cual));
  };
  if (!dichas.has(cual))
    porVer.add({ regla, dejarla, desde: new Map(), vistas: new Set(), eran: 0, seVio });
  const dice = negritas('La regla que sale, un día después de que la veas aquí:');
  return [con(nodo('p', 'nota-papel'), dice, ' ', regla), dejarla];
}
