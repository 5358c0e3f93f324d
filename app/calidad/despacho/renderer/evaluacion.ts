// Lo que una vez al año se concluye del sistema de calidad del despacho.

import { botonQueGuarda } from '../../../cimientos/piezas/renderer/botones/guarda.ts';
import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { noSePudo } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { deOtrosAnios, enTexto, ROTULOS } from '../comun/evaluaciones.ts';
import type { FirmQuality } from '../comun/puente.ts';
import type { Conclusion, Evaluacion } from '../comun/registros.ts';
import { abrirCaja, escoger, escribir, opcionesDe } from './caja.ts';
import { mandar } from './marco.ts';
import { bloque, boton, botones, chips, etiquetado, plegado } from './piezas.ts';

const TONOS: Readonly<Record<Conclusion, string>> = { a: 'ok', b: 'espera', c: 'rojo' };

/** Lo que se concluyó, y cómo llevárselo: una inspección lo pide en papel. */
function loConcluido(
  una: Evaluacion,
  datos: FirmQuality,
  otraVez: HTMLElement | false = false,
): HTMLElement {
  const { anio, conclusion, acciones, fundamento, quien, fecha } = una;
  const mensaje = mensajeDeForma();
  const word = botonQueGuarda('boton-vidrio', 'En Word', {
    llave: `evaluacion|${anio}`,
    mensaje,
    armar: () => varemo.calidadEnWord({ anio, texto: enTexto(una, datos) }),
    listo: () => 'Listo: el Word quedó donde lo guardaste.',
    noQuedo: `La evaluación de ${anio} no se guardó en Word.`,
  });
  return con(
    nodo('div', 'fila-lista'),
    etiquetado(
      `La concluyó ${quien} el ${diaEnLetra(fecha)}`,
      `${ROTULOS[conclusion]}: “${datos.conclusiones[conclusion] ?? ''}”`,
    ),
    acciones && etiquetado('Lo que se hace', acciones),
    plegado(`evaluacion:fundamento:${anio}`, 'Su fundamento', [fundamento]),
    mensaje.renglon,
    botones(word, otraVez),
  );
}

function laDelAnio(una: Evaluacion, datos: FirmQuality): Quiza<Node>[] {
  const { anio, conclusion } = una;
  const aviso = nodo(
    ...(['p', `calidad-aviso ${TONOS[conclusion]}`] as const),
    `Se le avisa a todo el despacho: la evaluación de ${anio} no salió limpia, y esto es lo que se hace.`,
  );
  return [
    chips({ texto: ROTULOS[conclusion], tono: TONOS[conclusion] }),
    conclusion !== 'a' && aviso,
    loConcluido(una, datos),
  ];
}

function evaluar(
  suyo: HTMLElement,
  { anio, borrador, conclusiones }: Pick<FirmQuality, 'anio' | 'borrador' | 'conclusiones'>,
): void {
  const { propuesta, parrafos } = borrador;
  const frase = nodo('p', 'detalle');
  const conclusion = escoger('Tu conclusión', opcionesDe(ROTULOS), propuesta, {
    alCambiar: () => alCambiar(),
  });
  conclusion.caja.append(frase);
  const fundamento = escribir('Su fundamento', {
    alto: 6,
    escrito: parrafos.join(' '),
    minimo: 20,
    falta: 'Escribe su fundamento.',
  });
  const acciones = escribir('Lo que se hace (si no sale limpia)');
  function alCambiar(): void {
    const elegida = conclusion.valor() as Conclusion | null;
    frase.textContent = elegida && `“${conclusiones[elegida] ?? ''}”`;
    acciones.caja.hidden = elegida === 'a';
  }
  alCambiar();
  const propone = propuesta
    ? `Varemo propone “${ROTULOS[propuesta]}” con lo que juntó del año; la conclusión es tuya`
    : 'Sin la matriz aprobada, Varemo no propone una conclusión: elígela tú';
  abrirCaja(suyo, {
    pregunta: `La evaluación de ${anio}`,
    texto: `${propone} (NIGC 1, párrafo 54). Si no sale limpia, van las acciones y se le avisa al equipo (párrafo 55).`,
    boton: 'Guardar la evaluación',
    campos: [conclusion, fundamento, acciones],
    alGuardar() {
      const limpia = conclusion.valor() === 'a';
      if (!limpia && acciones.valor().length < 10)
        throw noSePudo('Si no sale limpia, escribe lo que se hace (NIGC 1, párrafo 55).');
      return mandar(
        {
          tipo: 'evaluacion',
          anio,
          conclusion: conclusion.valor(),
          fundamento: fundamento.valor(),
          acciones: limpia ? null : acciones.valor(),
        },
        'evaluacion',
      );
    },
  });
}

export function bloqueEvaluacion(datos: FirmQuality): HTMLElement {
  const { anio, anterior, evaluaciones, borrador, conclusiones, puede } = datos;
  const ultima = evaluaciones.findLast(una => una.anio === anio);
  const abrir = () => evaluar(suyo, datos);
  const otras = deOtrosAnios(datos);
  /** Muchos despachos cierran su año en enero. */
  const laAnterior = (texto: string) =>
    puede.evaluacion &&
    anterior !== undefined &&
    boton(texto, () => evaluar(suyo, { ...anterior, conclusiones }));
  const suyo: HTMLElement = bloque(
    'evaluacion',
    `La evaluación de ${anio}`,
    'Al menos una vez al año, quien tiene la responsabilidad final del sistema concluye si le da al despacho una seguridad razonable de que se logran sus objetivos (NIGC 1, párrafos 53 a 55).',
    ...(ultima
      ? laDelAnio(ultima, datos)
      : [nodo('p', 'nota', `La de ${anio} todavía no se concluye.`)]),
    plegado(
      'evaluacion:borrador',
      `Lo que juntó Varemo de ${anio} · ${borrador.parrafos.length}`,
      borrador.parrafos,
    ),
    ...otras.map(una => {
      const esLaAnterior = una.anio === anterior?.anio;
      return plegado(
        `evaluacion:${una.anio}`,
        `La de ${una.anio} · ${ROTULOS[una.conclusion]}`,
        [loConcluido(una, datos, esLaAnterior && laAnterior('Concluirla otra vez'))],
        // De ésa se le avisó a todo el despacho, y aquí la viene a ver.
        esLaAnterior && una.conclusion !== 'a',
      );
    }),
    puede.evaluacion &&
      botones(
        !otras.some(una => una.anio === anterior?.anio) &&
          laAnterior(`Concluir la de ${anterior?.anio}`),
        ultima ? boton('Concluirla otra vez', abrir) : boton('Concluir la evaluación', abrir, 4),
      ),
  );
  return suyo;
}
