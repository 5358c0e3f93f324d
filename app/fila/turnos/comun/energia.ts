// Con pila o con el internet del celular, cuántos papeles arranca esta compu y qué se le pregunta a
// la persona. Si no contesta, lo seguro: nada que se quede a medias ni que le gaste sus datos.

/** Con menos pila que ésta no arranca otro papel. */
const PILA_MINIMA = 40;
/** Los datos que gasta una hora de trabajo, en GB. */
const DATOS_GB_HORA = 0.6;

/** Lo que frena a la fila: 0 no arranca nada; 1, un papel a la vez. */
export interface Freno {
  tope: 0 | 1;
  razon: string;
  tipo: 'pila' | 'datos';
}

export type CualPregunta = 'pila' | 'datos' | 'red';

/** Lo que la persona contestó, mientras valga. */
export interface RespuestasDeEnergia {
  pila?: 'seguir' | 'pausar' | undefined;
  datos?: 'seguir' | 'esperar' | undefined;
}

export interface MomentoDeEnergia {
  enPila: boolean;
  /** El porcentaje de la pila, si se sabe. */
  nivel: number | null;
  /** La red cobra por lo que se usa. */
  caro: boolean;
  /** Nadie ha dicho si esta red es de datos. */
  desconocida: boolean;
  respuestas: RespuestasDeEnergia;
  /** Esta compu no lleva auditorías. */
  sinPapeles: boolean;
}

export interface EnergyDecision {
  freno: Freno | null;
  pregunta: CualPregunta | null;
}

type Parte = Partial<EnergyDecision>;
const freno = (tipo: Freno['tipo'], tope: Freno['tope'], razon: string) => ({ tope, razon, tipo });

function porLaRed({ caro, desconocida, respuestas }: MomentoDeEnergia): Parte {
  if (!caro) return desconocida ? { pregunta: 'red' } : {};
  if (respuestas.datos === 'seguir')
    return { freno: freno('datos', 1, 'con el internet del celular: uno a la vez') };
  if (respuestas.datos === 'esperar')
    return { freno: freno('datos', 0, 'espera el internet de la casa (así lo pediste)') };
  const razon = 'espera tu sí: con el internet del celular no arranca ningún papel';
  return { freno: freno('datos', 0, razon), pregunta: 'datos' };
}

function porLaPila({ enPila, nivel, respuestas }: MomentoDeEnergia): Parte {
  if (!enPila || respuestas.pila === 'seguir') return {};
  if (respuestas.pila === 'pausar')
    return { freno: freno('pila', 0, 'espera la luz (así lo pediste)') };
  if (nivel === null || nivel >= PILA_MINIMA)
    return { freno: freno('pila', 1, 'con pila: un papel a la vez'), pregunta: 'pila' };
  const razon = `la pila va en ${Math.round(nivel)} %: ya no arranca otro papel; el que corre termina`;
  return { freno: freno('pila', 0, razon), pregunta: 'pila' };
}

export function decidirEnergia(momento: MomentoDeEnergia): EnergyDecision {
  if (momento.sinPapeles) return { freno: null, pregunta: null };
  const [red, pila] = [porLaRed(momento), porLaPila(momento)];
  // Manda el freno más fuerte; si son iguales, el de la red.
  const masFuerte =
    red.freno && pila.freno && pila.freno.tope < red.freno.tope ? pila.freno : red.freno;
  // Saber si la red es de datos no urge: primero la pila.
  const preguntas = [red.pregunta === 'datos' && red.pregunta, pila.pregunta, red.pregunta];
  return {
    freno: masFuerte ?? pila.freno ?? null,
    pregunta: preguntas.find(una => !!una) || null,
  };
}

export interface PreguntaDeEnergia {
  titulo: string;
  texto: string;
  /** Lo que dice cada botón y lo que contesta; el principal va primero. */
  botones: readonly [texto: string, valor: string][];
}

export function preguntaEnergia(cual: CualPregunta, nivel: number | null): PreguntaDeEnergia {
  if (cual === 'pila') {
    const va = nivel === null ? '' : ` (va en ${Math.round(nivel)} %)`;
    return {
      titulo: '¿Sigo con pila?',
      texto: `Tu compu está con pila${va}. Si se acaba a medio papel, ese papel se queda a medias y vuelve solo a la fila al regresar la luz. Si no contestas, sigo con un papel a la vez mientras la pila tenga ${PILA_MINIMA} % o más; abajo de eso no arranca otro (el que corre termina).`,
      botones: [
        ['Seguir', 'seguir'],
        ['Pausar hasta que vuelva la luz', 'pausar'],
      ],
    };
  }
  if (cual === 'datos')
    return {
      titulo: '¿Sigo con el internet del celular?',
      texto: `Estás con el internet del celular o de un módem: cada hora de trabajo gasta unos ${DATOS_GB_HORA} GB de datos. Si no contestas, no arranca ningún papel hasta que vuelva el internet de la casa; con un sí, uno a la vez.`,
      botones: [
        ['Seguir, uno a la vez', 'seguir'],
        ['Esperar el internet de la casa', 'esperar'],
      ],
    };
  return {
    titulo: '¿Esta red es de datos?',
    texto:
      'Es la primera vez que esta compu usa esta red. Si es el internet del celular o de un módem, Varemo cuida tus datos: te pregunta antes de arrancar papeles. Lo recuerda para la próxima.',
    botones: [
      ['Sí, es de datos', 'datos'],
      ['No', 'casa'],
    ],
  };
}

/** La que se le hace a la persona; null es que la que tenía a la vista ya no viene al caso. */
export type PreguntaALaVista = ({ cual: CualPregunta } & PreguntaDeEnergia) | null;

/** Por qué espera un papel que frenó esto, en pocas palabras. */
export const razonEnergia = (razon: string): string =>
  /pila|luz/i.test(razon) ? 'espera la luz' : 'espera el internet de la casa';
