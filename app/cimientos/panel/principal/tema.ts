/*
 * Puts the panel together: it derives the year, `avance` and `corridas` from shared sources, and
 * gives crearPanel its ways to ask about the window, Linux and the other temas. The sources go out
 * as `fuentes`, and some also feed the keys in `da.claves`. conSellos and crearEnEsta hold
 * callbacks into elPanel, so what happens there leads to another round about 50 ms later.
 */
import { puerta } from '../../carpetas/principal/puerta.ts';
import { anoEnVista } from '../../nucleo/comun/altas.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { avisar } from '../../nucleo/principal/estado.ts';
import { SEGUNDO } from '../../nucleo/principal/reloj.ts';
import type { Da, Todos } from '../../nucleo/principal/tema.ts';
import type { Sellos } from '../../sellos/principal/tema.ts';
import type { Corrida } from '../comun/avance.ts';
import { panel as tabla } from '../comun/puente.ts';
import type { Claves } from '../comun/registro.ts';
import { delEjercicio } from './avance.ts';
import { crearCorridas, paraElPanel } from './corridas.ts';
import { ejemplo } from './ejemplo.ts';
import { crearEnEsta } from './en_esta.ts';
import { archivo, desde, nuevaVuelta } from './fuentes.ts';
import { crearGuardar } from './guardar.ts';
import { crearPanel, type Lectores } from './vuelta.ts';

interface Necesita {
  base: Pick<
    Base,
    | 'abierta'
    | 'anotar'
    | 'avisarAuditorias'
    | 'conocida'
    | 'escritorio'
    | 'estado'
    | 'linux'
    | 'programa'
    | 'registro'
    | 'sistema'
    | 'vive'
  >;
  /**
   * crearPanel receives `claves` uncalled and asks for the table when a round reads, not while the
   * panel is being built.
   */
  todos: Pick<Todos, 'dan'> & { claves(): Lectores };
  sellos: Pick<Sellos, 'persona' | 'quienFirma' | 'sellados' | 'conSellos'>;
}

export type ElPanel = ReturnType<typeof panel>;

export function panel({ base, todos, sellos }: Necesita) {
  const { abierta, anotar, estado, linux, registro, vive } = base;

  const alta = archivo('_control/alta.json', registro.arreglar, { siempre: true });
  const ejercicio = desde([alta], (suya, vuelta) => anoEnVista(suya, vuelta.ejercicio));
  // The callback names elPanel, which is declared further down, so it has to stay an arrow:
  // reading it during this call would throw.
  const avance = sellos.conSellos(
    desde([archivo('_control/avance.json', dicho => dicho), ejercicio], (dicho, anio) =>
      delEjercicio(dicho, anio),
    ),
    ejercicio,
    () => elPanel.otraVueltaPronto(),
  );
  const deTodosSusAnos = crearCorridas(vive);
  // The year is compared as text, so 2026 and '2026' both match; a run without a year becomes ''
  // and stays out of 2026.
  const corridas = desde([deTodosSusAnos, ejercicio], (todas, anio) =>
    todas.filter(una => String(una.ejercicio ?? '') === anio),
  );

  const elPanel = crearPanel({
    abierta,
    anos: registro,
    puerta,
    // Where Linux is not active there is nothing to wait for, and it counts as ready.
    linuxListo: () => !linux.activo() || linux.listo(),
    hayAlguien: base.escritorio.hayAlguien,
    // Only a true `document.hidden` means hidden: with no window, or if the question fails, the
    // panel counts as visible and keeps its usual pace.
    seVe: async () => !(await estado.ventana?.evaluar('document.hidden').catch(() => false)),
    lectores: todos.claves,
    siguen: () => todos.dan('siguePanel'),
    anotar,
    // A `falla` that turns null also refreshes the list, so a solved one leaves it; a null
    // `cambios` or one without that key does not.
    decir(cambios) {
      avisar(estado, tabla.alVisor, cambios);
      // Su renglón en la lista también dice si no se encuentra, y ahí se busca.
      if (cambios?.falla !== undefined) base.avisarAuditorias();
    },
  });
  const enEsta = crearEnEsta({
    ...base,
    persona: sellos.persona,
    quienFirma: sellos.quienFirma,
    alCambiar: elPanel.seDecidio,
  });

  return {
    ...elPanel,
    /** Las de la auditoría abierta, también de los años que no se ven. */
    async corridas(): Promise<readonly Corrida[]> {
      // Reads in a round of its own, outside the panel's, and from the source not yet filtered by
      // year.
      const trabajo = abierta();
      return trabajo === null ? [] : deTodosSusAnos(nuevaVuelta(trabajo, puerta));
    },
    /** Lo que varios temas leen de la auditoría abierta; `avance`, con lo aprobado como cuenta. */
    fuentes: { alta, ejercicio, avance, corridas, sellados: sellos.sellados },
    enEsta,
    guardar: crearGuardar({ ...base, enEsta }),
    da: {
      respuestas: { visor: () => elPanel.datosVisor(), releerVisor: elPanel.releer },
      ejemplo: ejemplo(elPanel.datosVisor),
      claves: {
        empresa: desde([alta], suya => suya?.empresa ?? null),
        ejercicio,
        corridas: desde([corridas], todas => paraElPanel(todas)),
      } satisfies Partial<{ [K in keyof Claves]: Lectores[K] }>,
      ritmo: { alAbrir: [[0, elPanel.vuelta]], cada: [[2 * SEGUNDO, elPanel.vueltaSiHaceFalta]] },
      alEnfocar: elPanel.alVolver,
      // El panel de la que se acaba de abrir no espera a la siguiente vuelta.
      sigueAuditorias: { enVista: () => void elPanel.vuelta() },
    } satisfies Da,
  };
}
