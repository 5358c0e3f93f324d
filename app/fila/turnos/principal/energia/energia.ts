// La pila y los datos del celular: cuánto frenan a la fila de papeles y qué se le pregunta a la persona.
import { join } from 'node:path';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import {
  type CualPregunta,
  decidirEnergia,
  type EnergyDecision,
  type Freno,
  type PreguntaALaVista,
  preguntaEnergia,
  type RespuestasDeEnergia,
} from '../../comun/energia.ts';
import type { fila } from '../../comun/puente.ts';
import type { LecturaDeRed } from './red.ts';

interface Guardado extends RespuestasDeEnergia {
  /** Lo que la persona dijo de cada red; vale para siempre. */
  redes: Readonly<Record<string, 'datos' | 'casa'>>;
}

const VALORES = {
  pila: ['seguir', 'pausar'],
  datos: ['seguir', 'esperar'],
  red: ['datos', 'casa'],
} as const;
const vale = (cual: CualPregunta, valor: unknown) =>
  (VALORES[cual] as readonly unknown[]).includes(valor);

function formaDe(leido: unknown): Guardado {
  if (!esRegistro(leido)) return { redes: {} };
  const redes = Object.entries(esRegistro(leido.redes) ? leido.redes : {});
  return {
    ...(vale('pila', leido.pila) && { pila: leido.pila as Guardado['pila'] }),
    ...(vale('datos', leido.datos) && { datos: leido.datos as Guardado['datos'] }),
    redes: Object.fromEntries(redes.filter(([, valor]) => vale('red', valor))) as Guardado['redes'],
  };
}

interface Piezas {
  datos: string;
  mac: boolean;
  redDeAhora: () => Promise<LecturaDeRed & { fresca: boolean }>;
  /** Esta compu lleva auditorías. */
  hayPapeles: () => Promise<boolean>;
  hayVentana: () => boolean;
  decir: (pregunta: PreguntaALaVista) => void;
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  /** El freno de la fila ya es otro. */
  alCambiar: () => unknown;
}

export function crearEnergia(piezas: Piezas) {
  const { mac, redDeAhora, hayPapeles, hayVentana, decir, notificar, alCambiar } = piezas;
  const cuaderno = crearCuaderno(join(piezas.datos, 'energia.json'), formaDe);
  let pila: { enPila: boolean; nivel: number | null } = { enPila: false, nivel: null };
  let freno: Freno | null = null;
  /** La pregunta que la página tiene a la vista: «pila:», «datos:» o «red:» y cuál red. */
  let aLaVista: string | null = null;

  function preguntar({ pregunta, freno: suyo }: EnergyDecision, red: string | null): void {
    if (!pregunta) {
      if (aLaVista !== null && hayVentana()) decir(null);
      aLaVista = null;
      return;
    }
    const llave = `${pregunta}:${pregunta === 'red' ? red : ''}`;
    if (llave === aLaVista || !hayVentana()) return;
    aLaVista = llave;
    const dicha = preguntaEnergia(pregunta, pila.nivel);
    decir({ cual: pregunta, ...dicha });
    if (pregunta !== 'red')
      void notificar({
        titulo: dicha.titulo,
        texto: suyo?.razon ?? 'Varemo te pregunta antes de seguir.',
      });
  }

  async function revisarEnergia(): Promise<void> {
    // Lo que tarda va antes: entre leer las respuestas y decidir no cabe otra.
    const [{ red, caro, fresca }, lleva] = await Promise.all([redDeAhora(), hayPapeles()]);
    const antes = JSON.stringify(freno);
    const decidir = (guardado: Guardado): Guardado => {
      const deEsta = red === null ? undefined : guardado.redes[red];
      const esCara = caro || deEsta === 'datos';
      // Volvió la luz, o el internet de la casa: lo que se contestó era para esa vez.
      const { pila: dePila, datos: deDatos, redes } = guardado;
      const siguen: Guardado = {
        ...(dePila && pila.enPila && { pila: dePila }),
        ...(deDatos && (esCara || !fresca) && { datos: deDatos }),
        redes,
      };
      const decision = decidirEnergia({
        ...pila,
        caro: esCara,
        desconocida: mac && red !== null && deEsta === undefined && !caro,
        respuestas: siguen,
        sinPapeles: !lleva,
      });
      freno = decision.freno;
      preguntar(decision, red);
      return siguen.pila === dePila && siguen.datos === deDatos ? guardado : siguen;
    };
    // Si no se pudo guardar, lo decidido vale igual.
    await cuaderno.cambiar(decidir).catch(() => {});
    if (JSON.stringify(freno) !== antes) await alCambiar();
  }

  const respuestas: Pick<Respuestas<typeof fila>, 'pila' | 'responderEnergia'> = {
    async pila({ nivel, enPila, alCargar }) {
      const antes = pila.enPila;
      pila = {
        enPila: enPila === true,
        nivel: typeof nivel === 'number' ? Math.round(nivel * 100) : null,
      };
      // Una página recién cargada no tiene a la vista la pregunta que se le hizo a la anterior.
      if (alCargar) aLaVista = null;
      if (alCargar || antes !== pila.enPila) await revisarEnergia();
      return true as const;
    },

    async responderEnergia({ cual, valor }) {
      if (!Object.hasOwn(VALORES, cual)) return false;
      // La red de la que se preguntó, que puede ya no ser la de ahora.
      const red = aLaVista?.startsWith('red:') ? aLaVista.slice('red:'.length) : null;
      const anotar = (guardado: Guardado): Guardado => {
        if (cual !== 'red') return { ...guardado, [cual]: valor };
        if (red === null) return guardado;
        return { ...guardado, redes: { ...guardado.redes, [red]: valor as 'datos' | 'casa' } };
      };
      // La que no se pudo guardar se vuelve a preguntar.
      if (vale(cual, valor)) await cuaderno.cambiar(anotar).catch(() => {});
      aLaVista = null;
      await revisarEnergia();
      return true;
    },
  };

  return { revisarEnergia, freno: () => freno, respuestas };
}
