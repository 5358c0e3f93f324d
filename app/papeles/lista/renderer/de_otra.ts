// El renglón de un papel que lleva otra compu de la auditoría: quién lo tiene, en qué va lo que se le pidió y lo que
// se le puede pedir desde aquí. Nunca se aprueba desde el renglón.

import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { esperaLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { adorno, boton, con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { EnQueVa } from '../../../equipo/entre_compus/comun/estado.ts';
import type { PapelEnOtra } from '../../../equipo/entre_compus/comun/papeles.ts';
import { lista } from '../../../equipo/entre_compus/comun/quien.ts';
import { irACorregir } from '../../../equipo/entre_compus/renderer/filas.ts';
import {
  botonConCaja,
  botonDeOtra,
  faltaEscoger,
} from '../../../equipo/entre_compus/renderer/papeles.ts';
import { botonRevisar } from '../../revision/renderer/hoja.ts';
import { esDecision } from '../comun/falta.ts';
import { type Llegada, llegada } from '../comun/llegadas.ts';
import { botonAbrirDeOtra, type DeOtraCompu } from './abrir_de_otra.ts';
import { abrirCambioPapel } from './cambio.ts';
import { BOTONES, botonAbrirLlegada, pastillaDeLlegada, renglonLlegada } from './llegada.ts';
import { renglonDePapel } from './renglon.ts';
import { tambienLoHizo } from './tambien.ts';

/** En qué va lo que se le pidió: una frase, que sigue abajo si no cabe. */
const enQueVa = ({ texto, tono }: EnQueVa): HTMLElement =>
  con(nodo('p', `nota-papel en-que-va con-tono ${tono}`), adorno('punto'), texto);

const cambioAlgo = ({ corregido }: PapelEnOtra): boolean =>
  Boolean(corregido && !corregido.sin_cambios);

/** Lo que se le dice a su asistente de lo que parece que ya llegó. */
function comoLlego({ archivo, de, mas, ruta }: Llegada): string {
  const carpeta = de ? ` (carpeta del ${de})` : '';
  return `“${archivo}”${ruta ? `, en ${ruta}` : ''}${carpeta}${mas > 0 ? `, y ${mas} más` : ''}`;
}

function botonLlego(suyo: PapelEnOtra, llego: Llegada | null): HTMLElement {
  if (!llego)
    return botonDeOtra(suyo, 'llego', BOTONES[esDecision(suyo.nota) ? 'decidido' : 'llego']);
  // Su asistente ya abrió lo que faltaba: no hay nada que revisar.
  if (llego.ya) return botonDeOtra(suyo, 'hacer', BOTONES.hacer);
  const texto = comoLlego(llego);
  return botonDeOtra(suyo, 'llego', BOTONES.archivo, { archivo: llego.archivo, texto });
}

function botonesDe(papel: DeOtraCompu, llego: Llegada | null): Quiza<Node>[] {
  const { suyo } = papel;
  const { puedo } = suyo;
  switch (papel.estado) {
    case 'por_corregir':
      return [boton('boton-vidrio', 'Ver en “De tu equipo”', () => irACorregir(suyo))];
    case 'listo':
      return [
        puedo.mejorar && botonConCaja(suyo, 'mejorar', 'Mejorar'),
        lista(suyo.legajo).length > 0 && !faltaEscoger(papel) && botonAbrirDeOtra(suyo),
        suyo.corregido && boton('boton-vidrio', 'Qué cambió', () => abrirCambioPapel(papel)),
        botonRevisar(papel, puedo.aprobar ? 'boton-acento' : 'boton-vidrio'),
      ];
    case 'espera':
      return [
        botonAbrirLlegada(llego, true),
        puedo.llego && !esperaLaFinal(papel) && botonLlego(suyo, llego),
        puedo.aclarar && botonConCaja(suyo, 'aclarar', 'Aclarar'),
      ];
    case 'por_instruir':
      return [puedo.instruir && botonDeOtra(suyo, 'instruir', 'Instruir')];
    default:
      return [];
  }
}

/** Quién lo atiende, si no es quien lo ve. Con el legajo cerrado, nadie. */
function quienLoAtiende(suyo: PapelEnOtra): string | null {
  if (yaCerrada()) return null;
  const { deOtra, estado, estadoEquipo, primera_firma, puedo, soloVer } = suyo;
  if (estadoEquipo && estadoEquipo.clave !== 'no_aplicada') return null;
  if (soloVer) return `Lo atiende quien dirige la auditoría, o se atiende en ${deOtra.compuDe}.`;
  const delSocio = estado === 'listo' && primera_firma && !puedo.aprobar;
  return delSocio ? 'Lo firma el socio que firma, desde su cuenta.' : null;
}

/** Junto con su punto cabe en un renglón. */
const LARGO = 44;

/** El nombre completo está en lo que se pregunta antes de pedirle algo. */
export function enCorto(texto: string): string {
  return texto.length <= LARGO ? texto : `${texto.slice(0, LARGO).replace(/\s+\S*$/, '')}…`;
}

export function filaDeOtraCompu(papel: DeOtraCompu): HTMLElement {
  const { suyo, primera_firma } = papel;
  const llego = llegada(papel);
  const atiende = quienLoAtiende(suyo);
  const chips: Quiza<Pastilla>[] = [
    { tono: 'azul', texto: enCorto(`En ${suyo.deOtra.compuDe}`) },
    papel.estado === 'por_corregir' && { tono: 'warn', texto: 'Por corregir' },
    primera_firma && {
      tono: 'warn',
      texto: enCorto(`Falta el socio · lo aprobó ${primera_firma.quien}`),
    },
    papel.estado === 'listo' &&
      cambioAlgo(suyo) && { tono: 'azul', texto: 'Ya corregido: listo para aprobar' },
    pastillaDeLlegada(llego),
  ];
  const fila = renglonDePapel({
    papel,
    rubro: nombreDeRubro(papel.rubro),
    estado: chips,
    dentro: [
      suyo.estadoEquipo && enQueVa(suyo.estadoEquipo),
      llego && renglonLlegada(llego, suyo.deOtra.quien),
      atiende && nodo('p', 'nota nota-papel', atiende),
      ...tambienLoHizo(papel),
    ],
    botones: botonesDe(papel, llego),
  });
  fila.classList.add('de-otra-compu');
  fila.dataset.llave = suyo.llave;
  return fila;
}
