import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ConError, Lugar, Socio } from '../comun/registros.ts';
import { crearGente, type Piezas } from './crear.ts';
import { ejemplo, foto } from './ejemplo.ts';
import { crearLoMio } from './mio.ts';
import { cambiarLugar, SIN_NUBE } from './operaciones.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  entrada: Pick<Piezas, 'papelElegido' | 'elegirPapel'>;
  encargados: { auditoriasParaEquipos: Piezas['auditorias'] };
  independencia: { cambioLaIndependencia(): void };
  fila: { ponerAsiento(lugar: Lugar): Promise<boolean> };
}

export function gente(casa: Necesita) {
  const { base, nube, entrada } = casa;
  function cambioLaGente(): void {
    nube.olvidarYo();
    // La auditoría dice de quiénes falta la suya, con su nombre.
    casa.independencia.cambioLaIndependencia();
  }
  const informar = async () =>
    (await base.programa('equipo.py', ['informar', '--json'])).codigo === 0;
  const mio = crearLoMio({
    datos: base.datos,
    nube,
    informar,
    cambioLaGente,
    ponerAsiento: lugar => casa.fila.ponerAsiento(lugar),
  });
  if (!base.foto) nube.alLeerCuenta(mio.alLeerCuenta);
  return {
    /** El titular ya dijo su papel en esta compu. */
    papelElegido: base.foto ? async () => !foto.papelSinElegir : entrada.papelElegido,
    /** Quienes pueden firmar las auditorías. */
    async socios(): Promise<ConError<{ lista: Socio[] }>> {
      const dichos = await nube.socios();
      return 'lista' in dichos ? dichos : { error: dichos.error ?? SIN_NUBE };
    },
    /** Contesta si la nube tomó el lugar de quien usa esta compu. */
    mandarMiLugar: async (lugar: Lugar) =>
      'ok' in (await cambiarLugar(await nube.configNube(), { lugar })),
    da: {
      respuestas: {
        ...crearGente({
          ...entrada,
          nube,
          cambioLaGente,
          informar,
          auditorias: () => casa.encargados.auditoriasParaEquipos(),
        }),
        ...mio.respuestas,
      },
      ejemplo,
    } satisfies Da,
  };
}
