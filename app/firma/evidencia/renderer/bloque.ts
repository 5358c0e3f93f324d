// «Lo fuerte de la evidencia» y «Los riesgos y lo que les respondió», los últimos de «Antes de firmar».

import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { armaAlPicar } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { copiarCarta } from '../../../dudas/cliente/renderer/carta.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import { filaRevisada, quienMira } from '../../piezas/renderer/fila.ts';
import { estadoDelRiesgo } from '../comun/filas.ts';
import type { FilaDeEvidencia, LaEvidencia } from '../comun/fuerza.ts';
import { LARGO_CONCLUSION } from '../comun/puente.ts';
import type { FilaDeRiesgo, LosRiesgos } from '../comun/riesgos.ts';
import { decidirEn } from './decidir.ts';
import { pintarIndicios } from './indicios.ts';

const NOMBRES = {
  semaforo: 'Lo fuerte de la evidencia',
  riesgos: 'Los riesgos y lo que les respondió',
} as const;
type Cual = keyof typeof NOMBRES;
const CUALES = Object.keys(NOMBRES) as Cual[];

type Cifra = readonly [n: number, uno: string, varios: string, tono: string];

/** Las que no son cero. */
function ponerCifras(caja: HTMLElement, cifras: readonly Cifra[]): void {
  const suyas: Pill[] = cifras
    .filter(([n]) => n > 0)
    .map(([n, uno, varios, tono]) => ({ texto: `${n} ${n === 1 ? uno : varios}`, tono }));
  const firma = JSON.stringify(suyas);
  if (caja.dataset.dice === firma) return;
  caja.dataset.dice = firma;
  caja.replaceChildren(pastillas(suyas));
}

const mensaje = (cual: Cual) => $(`#${cual}-mensaje`)!;

function pintarEvidencia(suya: LaEvidencia | null): void {
  ponerOculto($('#firmar-semaforo')!, !suya);
  if (!suya) return;
  const { filas, fuertes, medias, debiles, pideMas, deOtras } = suya;
  const nota = [
    'De cada papel terminado, qué tan fuerte es su evidencia.',
    pideMas > 0 && 'Los que piden más cubren un riesgo significativo.',
    deOtras,
  ];
  ponerTexto($('#semaforo-nota')!, nota.filter(Boolean).join(' '));
  ponerCifras($('#semaforo-cifras')!, [
    [fuertes, 'fuerte', 'fuertes', 'listo'],
    [medias, 'media', 'medias', 'espera'],
    [debiles, 'débil', 'débiles', 'rojo'],
    [pideMas, 'pide más', 'piden más', 'warn'],
  ]);
  const fila = (una: FilaDeEvidencia) =>
    filaRevisada('semaforo', NOMBRES.semaforo, { ...una, titulo: una.papel });
  const clave = ({ rubro, papel }: FilaDeEvidencia) => `${rubro}|${papel}`;
  ponerLista($('#semaforo-filas')!, filas, { clave, fila, con: Boolean(soloVer) }, 'semaforo');
}

/** `escrito`, lo que ya se concluyó, si se corrige. */
const concluir = (
  textos: HTMLElement,
  suyo: HTMLElement,
  { id, riesgo, huella }: FilaDeRiesgo,
  escrito = '',
) =>
  decidirEn(textos, suyo, {
    clase: 'semaforo-concluir',
    pregunta: '¿Qué se concluyó de este riesgo?',
    texto:
      'Queda con tu nombre y va al memorándum de finalización. Si uno de sus papeles cambia después, se avisa.',
    boton: 'Guardar la conclusión',
    caja: {
      lugar: 'Lo que se concluyó del riesgo, con lo que se probó.',
      nombre: `La conclusión de “${riesgo}”`,
      alto: 3,
      escrito,
      largo: LARGO_CONCLUSION,
      minimo: 20,
      falta: 'Escribe la conclusión en una o dos frases, con lo que se probó.',
    },
    faltaNombre: 'Escribe tu nombre: queda quién la escribió.',
    mandar: (conclusion, en) => varemo.concluirRiesgo({ ...en, id, conclusion, vio: huella }),
    listo: 'Conclusión guardada.',
  });

/** Con el informe fechado, lo que se concluyó se queda así. */
const yaFechado = () => Boolean(visor?.fechas?.legajo?.fechado);

function filaDeRiesgo(uno: FilaDeRiesgo): HTMLElement {
  const { conclusion, estado } = uno;
  const botonDe = (clase: string, rotulo: string, escrito?: string) =>
    boton(clase, rotulo, ({ currentTarget }) =>
      concluir(textos, currentTarget as HTMLElement, uno, escrito),
    );
  const suyo =
    !auxiliarEnEquipo() &&
    !yaCerrada() &&
    (uno.concluir
      ? botonDe('boton-acento', 'Escribir la conclusión')
      : estado === 'concluido' &&
        !yaFechado() &&
        botonDe('boton-vidrio', 'Corregir la conclusión', conclusion));
  const fila = filaRevisada('semaforo', NOMBRES.riesgos, { ...uno, titulo: uno.riesgo }, suyo);
  const textos = fila.querySelector<HTMLElement>('.textos')!;
  fila.dataset.id = uno.id;
  return fila;
}

function pintarRiesgos(suyos: LosRiesgos | null): void {
  ponerOculto($('#firmar-riesgos')!, !suyos);
  pintarIndicios(suyos?.indicios ?? null);
  if (!suyos) return;
  const { filas, sinRespuesta, sinConclusion, enCurso, concluidos } = suyos;
  const [tono, chip] = estadoDelRiesgo('en_curso', yaCerrada());
  const sinAprobar = conMinuscula(chip);
  ponerCifras($('#riesgos-cifras')!, [
    [sinRespuesta, 'sin respuesta', 'sin respuesta', 'rojo'],
    [sinConclusion, 'sin conclusión', 'sin conclusión', 'espera'],
    [enCurso, sinAprobar, sinAprobar, tono],
    [concluidos, 'concluido', 'concluidos', 'listo'],
  ]);
  const como = {
    clave: ({ id }: FilaDeRiesgo) => id,
    fila: filaDeRiesgo,
    con: [quienMira(), yaFechado()],
  };
  ponerLista($('#riesgos-filas')!, filas, como, 'riesgos');
}

export const bloqueEvidencia: Bloque = {
  // Lo demás dice si a quien mira le toca decidirlo.
  de: ['evidencia', 'correcciones', 'equipo'],
  hay: ({ evidencia }: VisorRecord) => Boolean(evidencia),
  pintar({ evidencia }) {
    pintarEvidencia(evidencia?.semaforo ?? null);
    pintarRiesgos(evidencia?.riesgos ?? null);
  },
};

const markdownDe = (cual: Cual): string => visor?.evidencia?.[cual]?.markdown ?? '';

/** Siempre la lista entera, aunque en la pantalla esté cortada. */
async function copiar(cual: Cual): Promise<void> {
  const markdown = markdownDe(cual);
  if (!markdown) return;
  const si = await copiarCarta(markdown);
  decirAqui(mensaje(cual))(si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
}

async function aWord(cual: Cual): Promise<void> {
  const { trabajo, ejercicio } = enCual();
  await enWord(mensaje(cual), () => varemo.evidenciaEnWord({ trabajo, ejercicio, cual }), {
    nombre: NOMBRES[cual],
    texto: markdownDe(cual),
  });
}

export function iniciarEvidencia(): void {
  for (const cual of CUALES) {
    $(`#${cual}-copiar`)!.addEventListener('click', () => void copiar(cual));
    armaAlPicar($(`#${cual}-word`)!, () => aWord(cual));
  }
}
