// Los papeles de la visita preliminar que nadie siguió hasta el cierre: se le piden todos juntos al asistente.
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { PorCompletar } from '../comun/ver.ts';

const botonCuentas = (en: HTMLLIElement) =>
  botonPedir('Pedir que las anote', 'anotar-cuentas', {
    pedido:
      'Anota en cada área del alcance las cuentas de la balanza que revisa, con su saldo (`avance.py alcance`), y dime qué papeles de la visita preliminar falta completar hasta el cierre.',
    visible: 'Anota las cuentas de la balanza con su saldo.',
    clase: 'liga',
    pregunta: 'paraFechar',
    datos: {
      texto:
        'Anota en cada rubro las cuentas que revisa, con su saldo: con ellas se sabe cuáles son importantes y qué falta completar.',
    },
    en,
  });

export function renglonPorCompletar({ texto, papeles, sinCuentas }: PorCompletar): HTMLLIElement {
  const renglon = nodo('li', 'por-completar');
  const n = papeles.length;
  const cuales = papeles.map(({ nombre, rubro }) => `${citado(nombre)} del rubro ${rubro}`);
  const boton =
    n > 0 &&
    !soloVer &&
    botonPedir(n === 1 ? 'Completarlo' : 'Completarlos', 'completar', {
      pedido: `Completa hasta el cierre lo que se hizo en la visita preliminar: ${cuales.join(', ')} (\`visitas.py ver\`, en \`por_completar\`). Lánzalos otra vez con el año entero, aunque estén aprobados; si a alguno le falta la información del cierre, dime cuál y qué le falta.`,
      visible:
        n === 1
          ? `Completa ${citado(papeles[0]!.nombre)} hasta el cierre.`
          : `Completa hasta el cierre los ${n} papeles de la preliminar.`,
      clase: 'liga',
      pregunta: 'completar',
      datos: { n },
      en: renglon,
      de: papeles,
    });
  const dice = `${conMayuscula(texto)}.`;
  const pide = sinCuentas && !soloVer ? botonCuentas(renglon) : boton;
  return con(renglon, nodo('span', 'renglon-largo entero', dice), pide);
}
