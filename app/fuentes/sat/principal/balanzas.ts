// Lo que puede ser un fraude y se halla solo: la balanza que dio la empresa contra la que mandó al SAT. Corre de fondo cuando
// llega algo a las copias. Lo que sigue ante cada indicio, de ahí o de un papel, se le deja al socio que firma.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { alDiaDeLasCopias } from '../../../cimientos/panel/principal/copias.ts';
import {
  archivo,
  desde,
  type Fuente,
  respuestaDe,
} from '../../../cimientos/panel/principal/fuentes.ts';
import { crearMaterialidad } from '../../../cimientos/panel/principal/materialidad.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Sello } from '../../../cimientos/sellos/comun/aprobados.ts';

/** Las de todo el año de una empresa grande. */
const PARA_COMPARAR_MS = 10 * 60_000;

type Piezas = Pick<Base, 'anotar' | 'programa'> & {
  alta: Fuente<Alta | null>;
  sellados: Fuente<readonly Sello[]>;
  /** Mientras conteste algo, nadie más lee la copia del cliente. */
  copiaInicialDe: (trabajo: string) => Promise<unknown>;
  alAcabar: () => void;
};

export function vigilarIndicios({ alta, anotar, programa, ...piezas }: Piezas): Fuente<unknown> {
  const { alAcabar, copiaInicialDe } = piezas;
  const copias = alDiaDeLasCopias(alta, ['cliente', 'equipo'], copiaInicialDe);
  const registro = archivo('_control/pendientes.json', dicho => (esRegistro(dicho) ? dicho : {}));
  /** De ella depende si lo que no coincide pesa. */
  const materialidad = crearMaterialidad();
  // También si alguien los borró: los que ya se sellaron vuelven.
  const indicios = desde([registro, piezas.sellados], ({ pendientes }, sellos) =>
    [
      ...registros(pendientes)
        .filter(({ indicio, pasos }) => indicio || pasos)
        .map(
          ({ id, estado, indicio_de: de, resuelve, observado }) =>
            `${id} ${estado} ${de} ${resuelve} ${observado}`,
        ),
      ...sellos.filter(({ decide }) => decide === 'indicio').map(({ fecha }) => fecha),
    ].join(),
  );
  /** Con lo que se contestó ya leído, el de una balanza que ahora coincide se cierra solo. */
  const leidas = desde([registro], ({ pendientes }) =>
    registros(pendientes)
      .flatMap(({ balanza, atendida_hasta: hasta }) => (balanza && hasta) || [])
      .join(),
  );
  const balanzas = respuestaDe({
    cuando: [copias, materialidad, leidas],
    async correr(trabajo, vuelta) {
      if (!(await copias(vuelta))) return null;
      return preguntar(programa, ['contaelec.py', 'revisar', '--json'], trabajo, PARA_COMPARAR_MS);
    },
    alAcabar,
    anotar,
  });
  const loQueSigue = respuestaDe({
    cuando: [indicios],
    async correr(trabajo, vuelta) {
      if (!(await indicios(vuelta))) return null;
      return preguntar(programa, ['indicios.py', 'anotar', '--json'], trabajo);
    },
    alAcabar,
    anotar,
  });
  const todo = desde([balanzas, loQueSigue], () => true);
  // Los pendientes salen aunque la copia esté en un disco que no está, o todavía no se haga.
  return vuelta => todo(vuelta).catch(() => true);
}
