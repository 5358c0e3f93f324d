// Valorar un riesgo, agregar uno del despacho y aprobar la matriz.
import type { Objetivo, Riesgo, ValorDeRiesgo } from '../../comun/registros.ts';
import { abrirCaja, escoger, escribir, opcionesDe } from '../caja.ts';
import { alDia, mandar } from '../marco.ts';

/**
 * Opens the three boxes that change the matrix: valuing a risk, adding one and approving the
 * whole. Each builds its fields, hands them to abrirCaja and, on saving, reads them and sends one
 * change through mandar with the key of the fold or block it touches. What identifies the state
 * being changed, a risk's date or the matrix's huella, is also read from alDia at that moment,
 * because the data may have been replaced while the box was open.
 */
const VALORES = opcionesDe<ValorDeRiesgo>({
  alto: 'Alto',
  medio: 'Medio',
  bajo: 'Bajo',
  no_aplica: 'No aplica',
});
/**
 * Short names for the choices; an objective whose id is not here appears with its full title.
 */
const OBJETIVOS: Readonly<Record<string, string>> = {
  gobierno: 'Gobierno',
  etica: 'Ética',
  aceptacion: 'Aceptación',
  realizacion: 'Realización',
  recursos: 'Recursos',
  informacion: 'Información',
};

/**
 * Null both when the risk has no date and when it is no longer in the matrix.
 */
const deCuando = (riesgo: string): string | null =>
  alDia()
    .matriz.componentes.flatMap(({ riesgos }) => riesgos)
    .find(({ id }) => id === riesgo)?.fecha ?? null;

export function valorarRiesgo(
  renglon: HTMLElement,
  { id, valor: antes, respuesta: escrito }: Riesgo,
  objetivo: string,
): void {
  // A risk without a value starts at 'medio', so saving without touching the choice records
  // 'medio'.
  const valor = escoger('Su valoración', VALORES, antes ?? 'medio');
  const respuesta = escribir('Lo que hace tu despacho (si Varemo no lo cubre)', {
    escrito: escrito ?? '',
  });
  abrirCaja(renglon, {
    pregunta: '¿Qué tan probable y qué tan grave es para tu despacho?',
    texto:
      'Valóralo con lo que sabes del despacho y de sus clientes (NIGC 1, párrafo 25). Si Varemo no lo cubre, escribe lo que hace tu despacho.',
    boton: 'Guardar',
    campos: [valor, respuesta],
    cambiaLoGuardado: true,
    // An empty answer travels as null, not as an empty string. The date in visto is looked up now,
    // not taken from the risk the box was opened with.
    alGuardar: () =>
      mandar(
        {
          tipo: 'matriz_valorar',
          riesgo: id,
          valor: valor.valor(),
          respuesta: respuesta.valor() || null,
          visto: deCuando(id),
        },
        `matriz:${objetivo}`,
      ),
  });
}

/**
 * The box hangs from the whole block, since the risk has no row yet; mandar finds its row
 * afterwards by looking for an id that was not there before.
 */
export function agregarRiesgo(bloque: HTMLElement, objetivos: readonly Objetivo[]): void {
  const componente = escoger(
    'A qué objetivo toca',
    objetivos.map(({ id, titulo }) => ({ valor: id, texto: OBJETIVOS[id] ?? titulo })),
    'recursos',
  );
  const texto = escribir('El riesgo, en una frase', {
    alto: 2,
    minimo: 10,
    falta: 'Escribe el riesgo, en una frase.',
  });
  const valor = escoger('Su valoración', VALORES, 'medio');
  const respuesta = escribir('Lo que hace tu despacho', {
    minimo: 10,
    falta: 'Escribe lo que hace tu despacho.',
  });
  abrirCaja(bloque, {
    pregunta: 'Un riesgo propio del despacho',
    texto: 'El que tu despacho ve y la matriz de Varemo no trae (NIGC 1, párrafo 24).',
    boton: 'Agregarlo',
    campos: [componente, texto, valor, respuesta],
    // The key depends on the objective chosen at saving time: with 'etica' it is "matriz:etica",
    // so pintar leaves that fold open and takes the part before the colon, "matriz", to find the
    // block.
    alGuardar: () =>
      mandar(
        {
          tipo: 'matriz_riesgo',
          componente: componente.valor(),
          texto: texto.valor(),
          valor: valor.valor(),
          respuesta: respuesta.valor(),
        },
        `matriz:${componente.valor()}`,
      ),
  });
}

export function aprobarMatriz(bloque: HTMLElement): void {
  const conclusion = escribir('Tu conclusión: qué revisaste y por qué las respuestas alcanzan', {
    minimo: 20,
    falta: 'Escribe tu conclusión: qué revisaste y por qué alcanzan.',
  });
  abrirCaja(bloque, {
    pregunta: '¿Apruebas la matriz de tu despacho?',
    texto:
      'Queda en su registro con tu nombre, la fecha de la nube y tu conclusión. Si después cambia algo, o cambian los socios, pide revisarse (NIGC 1, párrafo 27).',
    boton: 'Aprobarla',
    campos: [conclusion],
    alGuardar() {
      // Read on saving and not on opening, so the approval carries the huella of the latest data
      // held by the section.
      const { huella } = alDia().matriz;
      return mandar({ tipo: 'matriz_aprobar', huella, conclusion: conclusion.valor() }, 'matriz');
    },
  });
}
