// Lo que esta compu le avisa a la nube del despacho cada 3 minutos: cómo está, qué papeles apartó y cuántos puede hacer.
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { EN_USO } from '../../../fila/turnos/comun/compu.ts';

const LIMITE = 120_000;
/** Aunque no cambie, cuántos papeles hace se vuelve a decir. */
const CADA = 6 * 3_600_000;

export interface PiezasDelAviso extends Pick<Base, 'programa' | 'escritorio'> {
  hayNube: () => Promise<boolean>;
  /** Las auditorías de verdad de esta compu. */
  trabajos: () => Promise<readonly string[]>;
  /** Todas las de su lista, también las que no se encuentran; null si no se puede leer. */
  conocidas: () => readonly string[] | null;
  /** De alguna de su lista no se puede leer la carpeta: ésa no se está respaldando. */
  faltaUna: () => Promise<boolean>;
  noche: () => Promise<boolean>;
  hayFila: () => Promise<boolean>;
  version: string;
  versionDeClaude: () => string | null;
  /** Cambia con los papeles, el plan o la hora; vacía si todavía no se sabe. */
  firmaDeCapacidad: () => string;
  /** Lo que la nube contestó al aviso; nada si no contestó. */
  alContestar: (dicho: unknown) => Promise<unknown>;
  ahora?: () => number;
}

export function crearInformar(piezas: PiezasDelAviso) {
  const { programa, ahora = Date.now } = piezas;
  let avisando = false;
  const informada = { firma: '', t: 0 };

  async function avisar(): Promise<void> {
    const [trabajos, faltaUna, noche, sinUso] = await Promise.all([
      piezas.trabajos(),
      piezas.faltaUna(),
      piezas.noche(),
      piezas.escritorio.segundosSinUso(),
    ]);
    const conocidas = piezas.conocidas();
    const suyas = [
      ...trabajos.flatMap(trabajo => ['--trabajo', trabajo]),
      // A la que no contesta no deja de faltarle lo suyo, ni lo que apartó deja de ser de esta compu.
      ...(conocidas ?? []).filter(una => !trabajos.includes(una)).map(una => `--ausente=${una}`),
    ];
    const siNo = (valor: boolean) => (valor ? 'si' : 'no');
    const claude = piezas.versionDeClaude();
    const { salida } = await programa(
      'equipo.py',
      [
        'informar',
        '--json',
        ...suyas,
        ...(faltaUna ? ['--falta-una', 'si'] : []),
        '--en-uso',
        siNo(sinUso < EN_USO),
        '--noche',
        siNo(noche),
        '--version',
        piezas.version,
        ...(claude ? ['--claude-code', claude] : []),
      ],
      { limite: LIMITE },
    );
    await piezas.alContestar(ultimoJson(salida));
    if (await piezas.hayFila()) await programa('equipo.py', ['latido'], { limite: LIMITE });
    const firma = piezas.firmaDeCapacidad();
    if (
      !firma ||
      !conocidas ||
      (firma === informada.firma && Math.abs(ahora() - informada.t) < CADA)
    )
      return;
    const { codigo } = await programa('capacidad.py', ['informar', '--json', ...suyas], {
      limite: LIMITE,
    });
    // Si no llegó, el siguiente aviso lo vuelve a intentar.
    if (codigo === 0) Object.assign(informada, { firma, t: ahora() });
  }

  /** Uno a la vez: el que llega a la mitad se deja pasar, y contesta false. */
  return async function vueltaEquipo(): Promise<boolean> {
    if (avisando) return false;
    avisando = true;
    try {
      if (await piezas.hayNube()) await avisar();
      return true;
    } finally {
      avisando = false;
    }
  };
}

/** Cuando empieza o acaba un papel aquí, las demás compus lo saben sin esperar al siguiente aviso. */
export function crearSiCambiaLaFila(
  corren: () => Promise<readonly { id: string }[]>,
  avisar: () => Promise<boolean>,
) {
  let dichos = '';
  return async (): Promise<void> => {
    const ahora = (await corren()).map(({ id }) => id).join();
    if (ahora !== dichos && (await avisar())) dichos = ahora;
  };
}
