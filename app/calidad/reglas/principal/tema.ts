/*
 * Adds the office's rules to the account view and answers the requests to change them, either
 * through the cloud or with the invented example. In photo mode the example's rules go over the
 * account's data before the view is built. An account without data is left as it came.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { vistaReglas } from '../comun/vista.ts';
import { crearReglasDelDespacho, deVaremo } from './crear.ts';
import { crearEjemplo, foto } from './ejemplo.ts';

interface Necesita {
  base: Pick<Base, 'foto' | 'sistema'>;
  nube: Pick<
    Nube,
    'completarCuenta' | 'configNube' | 'guardarReglas' | 'mandarEscrito' | 'ultimaCuenta'
  >;
}

/** Le pone a la hoja «Tu cuenta» las reglas del despacho y sus frases. */
export function reglas({ base, nube }: Necesita) {
  const suyo = () => deVaremo(base.sistema.recursos);
  nube.completarCuenta((vista, { datos }) => {
    if (datos)
      Object.assign(
        vista,
        vistaReglas(base.foto ? { ...datos, ...foto.de(datos) } : datos, suyo()),
      );
  });
  const { configNube, guardarReglas, mandarEscrito } = nube;
  return {
    da: {
      respuestas: crearReglasDelDespacho({
        configNube,
        guardarReglas,
        mandarEscrito,
        deVaremo: suyo,
        // Compared with false on purpose: while no account has been read the value is undefined,
        // and that does not count as switched off.
        copiaApagada: () => nube.ultimaCuenta()?.datos?.copia_socio === false,
      }),
      ejemplo: crearEjemplo(suyo),
    } satisfies Da,
  };
}
