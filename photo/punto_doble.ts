// Un punto doble: el que cierra lo citado y el de la frase (“vencido.”.), o dos seguidos que no son
// puntos suspensivos. El punto de una abreviatura antes de la comilla no cuenta: “…S.A. de C.V.”.

const PALABRAS = new Set(
  `etc lic licda ing arq sr sra srta sres dr dra mtro mtra cía cia hnos núm num núms nums art arts fracc
   pág pag págs pags av col cd tel aprox depto gral admón admon vol cap fig`.split(/\s+/),
);
const INICIALES = /^(?:\p{L}{1,2}\.)+\p{L}{1,2}$/u;
const UNA_MAYUSCULA = /^\p{Lu}$/u;

/** Contesta si lo que va antes de un punto acaba en abreviatura. */
export function esAbreviatura(antes: string): boolean {
  const palabra = /[^\s“"«([]*$/.exec(antes)![0];
  return (
    INICIALES.test(palabra) ||
    UNA_MAYUSCULA.test(palabra) ||
    PALABRAS.has(palabra.toLocaleLowerCase('es'))
  );
}

/** Cada punto doble, con lo que lo rodea en su renglón. */
export function puntosDobles(texto: string | null | undefined): string[] {
  const todo = texto ?? '';
  const antesDe = (lugar: number) =>
    todo
      .slice(Math.max(0, lugar - 30), lugar)
      .split('\n')
      .at(-1)!;
  const pedazo = (lugar: number, largo: number) =>
    (antesDe(lugar) + todo.slice(lugar, lugar + largo).split('\n')[0]).trim();
  return [
    ...[...todo.matchAll(/\.(?=”\.)/g)]
      .filter(({ index }) => !esAbreviatura(antesDe(index)))
      .map(({ index }) => pedazo(index, 13)),
    ...[...todo.matchAll(/(?<=[^.\d])\.\.(?![.\d])/g)].map(({ index }) => pedazo(index, 12)),
  ];
}
