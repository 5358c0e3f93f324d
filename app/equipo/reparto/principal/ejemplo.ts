// Lo que contesta «Tu equipo» mientras la aplicación se fotografía: un equipo inventado, y nada sale de esta compu.
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { RANGO_EJEMPLO } from '../../../compu/claude/comun/version/ejemplo.ts';
import { ejemplo as elEquipo, VERSION_EJEMPLO } from '../comun/ejemplo.ts';
import type { PapelRepartido, reparto } from '../comun/puente.ts';
import type {
  QueueAnswer,
  SplitSuggestion,
  TeamBoardAnswer,
  TeamModeState,
} from '../comun/registros.ts';
import { paraElTablero } from '../comun/tablero.ts';

/** Lo que una escena puede cambiar o leer. */
export const foto = {
  sinCinco: [] as string[],
  /** Otro equipo, u otra forma en que el de siempre no contesta. */
  tablero: null as TeamBoardAnswer | null,
  sugerido: null as SplitSuggestion | null,
  fila: null as QueueAnswer | null,
  estado: { activo: true } as TeamModeState,
  soloAuxiliar: false,
  sinInternet: false,
  aprobados: [] as PapelRepartido[],
  aviso: null as string | null,
};

export const ejemplo: Respuestas<typeof reparto> = {
  tableroEquipo({ trabajo }) {
    const ahora = Date.now();
    const suyo = elEquipo(ahora, foto.sinCinco);
    const sugerido = !foto.estado.razon ? (foto.sugerido ?? suyo.sugerido) : null;
    return {
      trabajo: trabajo ? enSuAno(trabajo) : null,
      noche: false,
      ...paraElTablero(foto.tablero ?? suyo.tablero, sugerido, foto.fila ?? suyo.fila, {
        ahora,
        version: VERSION_EJEMPLO,
        ultima: VERSION_EJEMPLO,
        claude: RANGO_EJEMPLO,
        estado: foto.estado,
        soloAuxiliar: foto.soloAuxiliar,
        sinInternet: foto.sinInternet,
      }),
    };
  },
  aprobarReparto({ papeles }) {
    foto.aprobados = [...papeles];
    return { ok: true, asignados: papeles.filter(({ persona }) => persona).length };
  },
  avisoAlEquipo: () => (foto.aviso === null ? null : { texto: foto.aviso }),
  avisoAlEquipoMandado() {
    foto.aviso = null;
    return true;
  },
};
