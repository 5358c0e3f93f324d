// El nombre de una auditoría en la barra lateral, donde sólo cabe su principio.

const CABE = 24;
/** Lo que cabe después de su primera palabra. */
const FINAL = 20;

function igualesHasta(uno: string, otro: string): number {
  let n = 0;
  while (n < uno.length && uno[n] === otro[n]) n++;
  return n;
}

/** Los fideicomisos de un banco sólo cambian al final: de lo que tienen igual queda la primera palabra. */
export function paraDistinguirla(empresa: string, todas: Iterable<string>): string {
  const otras = [...todas].filter(otra => otra !== empresa);
  const iguales = Math.max(0, ...otras.map(otra => igualesHasta(empresa, otra)));
  const cambia = empresa.lastIndexOf(' ', iguales);
  if (iguales < CABE || cambia < 0) return empresa;
  const final = empresa.indexOf(' ', empresa.length - FINAL);
  const desde = final < 0 ? cambia : Math.min(cambia, final);
  const primera = empresa.indexOf(' ');
  // Si después de ella cabe todo lo demás, no se quita nada.
  return desde > primera ? `${empresa.slice(0, primera)}…${empresa.slice(desde)}` : empresa;
}
