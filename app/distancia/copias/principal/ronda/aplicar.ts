// Aplicar aquí lo que alguien decidió desde la copia de una auditoría de esta compu, y que se sepa.
import { esRegistro, registros } from '../../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../../cimientos/nucleo/principal/base.ts';
import { HORA } from '../../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../../cimientos/programas/principal/respuesta.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula } from '../../../../cimientos/texto/comun/fecha.ts';
import type { Publicar } from './publicar.ts';

interface Piezas extends Pick<Base, 'anotar' | 'notificar' | 'programa'> {
  hayNube: () => Promise<boolean>;
  trabajos: () => Promise<readonly string[]>;
  /** La presentación de quien usa esta compu: con ella se sella lo que se aplica. */
  persona: () => Promise<string>;
  mandarTiempo: (trabajo: string) => Promise<unknown>;
  publicarVista: Publicar;
  /** Lo decidido que le toca a su asistente, como lo contestó el programa. */
  decirlo: (una: PorDecirle) => Promise<unknown>;
  /** A quien escribió se le puede contestar, y lo aplicado se ve ya en el panel. */
  alAcabar: (aplicadas: readonly string[]) => unknown;
}

interface PorDecirle {
  trabajo: string;
  por_decir?: { rid: string; quien: string; dice: object }[];
}

interface Hecha {
  estado?: string;
  tipo?: string;
  que?: string;
  quien?: string;
  trabajo?: string;
  /** La empresa y su año. */
  auditoria?: string;
  /** Qué fue, sin nombres de clientes ni de papeles. */
  bitacora?: string;
}

const hechasDe = (dicho: unknown): Hecha[] =>
  esRegistro(dicho) ? registros(dicho.decisiones) : [];

const avisoDe = ({
  tipo,
  que = '',
  quien,
  auditoria,
}: Hecha): { titulo: string; texto: string } => ({
  titulo: tipo === 'platica_pendiente' ? 'Te escribieron a distancia' : 'Decidido a distancia',
  texto: `${quien || 'El socio'}${auditoria ? `, en “${auditoria}”` : ''}: ${que || 'una decisión'}.`,
});

/** Más que éstas juntas, como al abrir la compu en la mañana, se avisan en una sola. */
const CABEN = 3;

const sinRepetir = (unas: readonly (string | undefined)[]) => [
  ...new Set(unas.filter(una => una !== undefined)),
];

export function avisosDe(aplicadas: readonly Hecha[]): { titulo: string; texto: string }[] {
  if (aplicadas.length <= CABEN) return aplicadas.map(avisoDe);
  const quienes = enumerar(sinRepetir(aplicadas.map(({ quien }) => quien || 'el socio')));
  const cuales = sinRepetir(aplicadas.map(({ auditoria }) => auditoria));
  const donde =
    cuales.length > CABEN
      ? `${cuales.length} auditorías`
      : enumerar(cuales.map(cual => `“${cual}”`)) || 'tus auditorías';
  return [
    {
      titulo: `${aplicadas.length} cosas decididas a distancia`,
      texto: `${conMayuscula(quienes)}, en ${donde}. Cada una está en el panel de su auditoría.`,
    },
  ];
}

export function crearAplicar(piezas: Piezas) {
  const { anotar, notificar, programa } = piezas;
  let aplicando: Promise<void> | null = null;

  async function aplicar(): Promise<void> {
    if (!(await piezas.hayNube())) return;
    const trabajos = await piezas.trabajos();
    if (trabajos.length === 0) return;
    const { salida } = await programa(
      'distancia.py',
      ['aplicar', '--json', ...trabajos.flatMap(trabajo => ['--trabajo', trabajo])],
      { limite: HORA, persona: await piezas.persona() },
    );
    const dicho = ultimoJson(salida);
    const hechas = hechasDe(dicho);
    for (const una of hechas)
      anotar(`a distancia: ${una.bitacora || 'una decisión'}, ${una.estado ?? 'sin estado'}`);
    for (const aviso of avisosDe(hechas.filter(({ estado }) => estado === 'aplicada')))
      void notificar(aviso);
    const suyas = [...new Set(hechas.flatMap(({ trabajo }) => (trabajo ? [trabajo] : [])))];
    for (const trabajo of suyas) void piezas.mandarTiempo(trabajo).catch(() => {});
    if (suyas.length > 0) void piezas.publicarVista(suyas, true).catch(() => {});
    const porDecir = esRegistro(dicho) && Array.isArray(dicho.por_decir) ? dicho.por_decir : [];
    for (const una of porDecir.filter(esRegistro))
      await piezas.decirlo(una as unknown as PorDecirle).catch(() => {});
    piezas.alAcabar(suyas);
  }

  return function aplicarDecisiones(): Promise<void> {
    aplicando ??= aplicar().finally(() => {
      aplicando = null;
    });
    return aplicando;
  };
}
