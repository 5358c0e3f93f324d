// «Las frases de tu despacho»: con las que el asistente escribe conclusiones, hallazgos y recomendaciones.
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { botonesJuntos, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaConCaja } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import type { VistaDeFrases } from '../comun/vista.ts';
import { guardarReglas, preguntarYGuardar } from './guardar.ts';

const PARA_QUE =
  'Las conclusiones, los hallazgos y las recomendaciones de los papeles y de la carta de observaciones';
const COMO = [
  'El asistente escribe las conclusiones, los hallazgos y las recomendaciones con estas frases, y llena lo que va entre corchetes con lo de cada papel. Lo que no sabe se queda “por completar”: no lo inventa.',
  'Arrancan con las de Varemo. Si tu despacho cambia una, vale para todas sus auditorías desde ese momento; lo ya escrito no cambia.',
];
/** Cuatro cifras seguidas, o lo que parece un RFC: eso es de un cliente. */
export const FRASE_CON_DATOS = /\d{4,}|\b[A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3}\b/;
const LARGO = 1000;

export function loQueLeFalta(escrita: string): string | null {
  const frase = escrita.replace(/\s+/g, ' ').trim();
  if (frase.length < 10) return 'Escribe la frase completa.';
  return FRASE_CON_DATOS.test(frase)
    ? 'Sin cifras ni datos de un cliente: lo de cada papel va entre corchetes, como [lo revisado].'
    : null;
}

type Frase = VistaDeFrases['lista'][number];

interface Cambios {
  puede: boolean;
  /** La frase cambió: se cuenta otra vez y se dice. */
  alCambiar: (fila: HTMLElement, propia: boolean, dice: string) => void;
}

function filaDe(frase: Frase, { puede, alCambiar }: Cambios): HTMLElement {
  const { clave, titulo, deVaremo } = frase;
  let { texto, propia } = frase;
  const fila = nodo('div', 'fila-lista frase-despacho');
  const dice = nodo('p', 'nota tal-cual');
  const deQuien = nodo('p', 'detalle');
  const cambiar = boton('boton-vidrio', 'Cambiarla', () => abrir());
  const volver = boton('boton-texto', 'Volver a la de Varemo', () =>
    preguntarYGuardar({
      donde: fila,
      reemplaza: botones,
      cambio: { frases: { [clave]: null } },
      q: {
        pregunta: '¿Volver a la frase de Varemo?',
        boton: 'Volver a la de Varemo',
        texto: `Desde ahora, todas las auditorías del despacho usan ésta: “${deVaremo}”`,
      },
      alGuardar: () => quedo(deVaremo, false, `“${titulo}” volvió a la de Varemo.`),
    }),
  );
  const botones = botonesJuntos('bloque-botones', volver, cambiar);

  function pintar(): void {
    dice.textContent = texto;
    deQuien.textContent = propia ? 'La de tu despacho.' : 'La de Varemo.';
    ponerOculto(volver, !propia);
  }
  function quedo(nuevo: string, esPropia: boolean, como: string): void {
    [texto, propia] = [nuevo, esPropia];
    pintar();
    alCambiar(fila, propia, como);
  }

  const abrir = () =>
    preguntaConCaja(
      fila,
      // De quien la escribe, que en esta compu puede entrar otra persona; si ya es otra frase, se empieza de ésa.
      llaveDe('frase', miNombre() || 'titular', clave, texto),
      {
        pregunta: `¿Cambiar “${titulo}”?`,
        texto:
          'Al guardarla, los papeles y la carta de observaciones de todas las auditorías del despacho la usan desde ahora. Sin nombres de clientes ni cifras: lo de cada papel va entre corchetes.',
        boton: 'Guardarla',
        campo: `La frase: ${titulo}`,
        escrito: texto,
        alto: 3,
        largo: LARGO,
        falta: loQueLeFalta,
      },
      async escrita => {
        await guardarReglas({ frases: { [clave]: escrita } });
        const dice = `“${titulo}” quedó guardada: vale para todas las auditorías del despacho.`;
        quedo(escrita, true, dice);
      },
      { reemplaza: botones },
    );

  pintar();
  return con(fila, nodo('strong', '', titulo), dice, deQuien, puede && botones);
}

export function bloqueFrases(cuenta: Cuenta): Parte | null {
  const vista = (cuenta.frases ?? null) as VistaDeFrases | null;
  if (!vista) return null;
  const { puede, lista } = vista;
  const propias = new Set(lista.filter(({ propia }) => propia).map(({ clave }) => clave));
  const { renglon, decir } = mensajeDeForma();
  const parte = parteHoja(
    'Las frases de tu despacho',
    'nota',
    nodo(
      ...(['p', 'nota'] as const),
      puede
        ? `${PARA_QUE}, con la voz de tu despacho.`
        : `${PARA_QUE}. Las cambian el titular de la licencia o un socio.`,
    ),
    con(
      nodo('div', 'filas'),
      ...lista.map(frase =>
        filaDe(frase, {
          puede,
          alCambiar(fila, propia, dice) {
            if (propia) propias.add(frase.clave);
            else propias.delete(frase.clave);
            // Junto a la que cambió: al final de todas no se vería.
            fila.after(renglon);
            decir(dice);
            resumir();
          },
        }),
      ),
    ),
    renglon,
    comoFunciona(COMO),
  );
  const resumir = () =>
    resumenDeParte(parte, [
      {
        texto:
          propias.size > 0 ? `${propias.size} de ${lista.length} de tu despacho` : 'Las de Varemo',
      },
    ]);
  resumir();
  return parte;
}
