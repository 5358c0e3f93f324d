// Lo que cambió de un borrador de los estados financieros al que sigue, en palabras. Lo del año anterior va primero: ya se
// había presentado.
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';

type Registro = Readonly<Record<string, unknown>>;

export interface Cambio {
  tono: 'espera';
  chip: string;
  titulo: string;
  texto: string;
  /** Cómo decía el párrafo. */
  antes?: string;
  cifras?: string[];
}

export interface Comparacion {
  tipo: string;
  /** Cambia con cada comparación. */
  fecha: string;
  titulo: string;
  antes: string;
  ahora: string;
  texto: string;
  chip: string;
  tono: 'espera' | 'listo';
  filas: Cambio[];
}

export interface Borradores {
  comparaciones: Comparacion[];
}

const COMPARATIVO =
  'Cambió lo del año anterior: tiene que coincidir con lo que se presentó, o estar reformulado y explicado.';

const palabra = (valor: unknown) => (valor == null ? '' : String(valor).trim());

function pesos(importe: unknown): string {
  if (typeof importe !== 'number' || !Number.isFinite(importe)) return 'sin cifra';
  const cifra = Math.abs(importe).toLocaleString('es-MX', {
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  });
  return `${importe < 0 ? '−' : ''}$${cifra}`;
}

type Hacer = (uno: Registro) => Omit<Cambio, 'tono' | 'chip'>;
const cambios = (lista: unknown, chip: string, hacer: Hacer): Cambio[] =>
  registros(lista).map(uno => ({ tono: 'espera', chip, ...hacer(uno) }));

function deLasCifras({ comparativo, cambian, entran, salen }: Registro): Cambio[] {
  const titulo = ({ linea }: Registro) => palabra(linea);
  const delTodo: Hacer = uno => ({
    titulo: titulo(uno),
    texto: `${pesos(uno.antes)} → ${pesos(uno.ahora)}`,
  });
  return [
    ...cambios(comparativo, 'Año anterior', delTodo),
    ...cambios(cambian, 'Cambió', delTodo),
    ...cambios(entran, 'Nuevo', uno => ({ titulo: titulo(uno), texto: pesos(uno.ahora) })),
    ...cambios(salen, 'Ya no está', uno => ({ titulo: titulo(uno), texto: pesos(uno.antes) })),
  ];
}

function deLasNotas({ cambian, entran, salen }: Registro): Cambio[] {
  const titulo = ({ nota }: Registro) => palabra(nota) || 'Sin nota';
  const entero: Hacer = uno => ({ titulo: titulo(uno), texto: palabra(uno.texto) });
  return [
    ...cambios(cambian, 'Cambió', uno => ({
      titulo: titulo(uno),
      texto: palabra(uno.ahora),
      antes: palabra(uno.antes),
      cifras: registros(uno.cifras).map(
        ({ antes, ahora }) => `${palabra(antes)} → ${palabra(ahora)}`,
      ),
    })),
    ...cambios(entran, 'Nuevo', entero),
    ...cambios(salen, 'Ya no está', entero),
  ];
}

function verComparacion(dicha: Registro): Comparacion {
  const tipo = palabra(dicha.tipo);
  const deCifras = tipo === 'cifras';
  const filas = deCifras ? deLasCifras(dicha) : deLasNotas(dicha);
  const [antes, ahora] = [palabra(dicha.antes), palabra(dicha.ahora)];
  const sinLeer = textos(dicha.sin_leer);
  const frases = [
    `De “${antes}” a “${ahora}”.`,
    deCifras && registros(dicha.comparativo).length > 0 && COMPARATIVO,
    // Lo que no se pudo leer también pudo cambiar.
    filas.length === 0 && `No cambió nada${sinLeer.length > 0 ? ' de lo que se pudo leer' : ''}.`,
    sinLeer.length > 0 && conPunto(`Se revisa a mano: ${sinLeer.join('; ')}`),
  ];
  const n = filas.length;
  const sinCambios = n === 0 && sinLeer.length === 0;
  const cuantos = n === 1 ? '1 cambio' : `${n} cambios`;
  return {
    tipo,
    fecha: palabra(dicha.fecha),
    titulo: deCifras ? 'Las cifras' : 'Las notas',
    antes,
    ahora,
    filas,
    texto: frases.filter(Boolean).join(' '),
    chip: sinCambios ? 'Sin cambios' : n === 0 ? 'Por revisar' : cuantos,
    tono: sinCambios ? 'listo' : 'espera',
  };
}

export const borradoresParaVer = (dicho: unknown): Borradores => ({
  comparaciones: registros(esRegistro(dicho) && dicho.comparaciones)
    .filter(({ tipo }) => tipo)
    .map(verComparacion),
});
