// Lo que contestaría el calendario de una empresa inventada: su papel ya concluyó, y falta quien firma.
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';

const FIRMA = { persona_id: 'p1', nombre: 'Jorge Medina' };
const BASE = { balanza: [], impide: null, socio: null, firma: FIRMA };

export const ejemplo = () => ({
  ...BASE,
  situacion: 'concluida',
  senales: 2,
  huella: 'a6398c4ae701b75b6b86e80ad79de6aa',
  texto: 'La empresa en funcionamiento: hay una incertidumbre material y está bien revelada.',
  balanza: [
    {
      nombre: 'Capital de trabajo negativo',
      texto:
        'Lo que se paga en un año, $9,410,000, es más que lo que se tiene para pagarlo, $7,985,000.',
    },
    { nombre: 'Pérdida del ejercicio', texto: 'En el ejercicio perdió $1,260,000.' },
  ],
  papel: { nombre: 'Negocio en marcha', rubro: '100', estado: 'revisado', corrida: '20270210-1' },
  efecto:
    'hay una incertidumbre material y está bien revelada; la opinión no se modifica; el informe lleva su sección “Incertidumbre material relacionada con la empresa en funcionamiento”',
  impide:
    'falta que el socio que firma concluya sobre la empresa en funcionamiento, con la evidencia de su papel (NIA 570 (Revisada), párrafo 17)',
  conclusion: {
    cita: 'NIA 570 (Revisada), párrafo 22',
    no_quiso: false,
    cubre: true,
    proyeccion: true,
    evaluacion_de: 'el director, con el presupuesto de 2027',
    evaluacion_hasta: '2027-12-31',
    planes: 'renovar el crédito del banco y vender la nave de Silao',
    minimo: '2027-12-31',
    aprobado_por: 'Laura Campos',
  },
});

const SIN_CONCLUIR = { ...ejemplo(), papel: null, conclusion: null, efecto: null };
const CON_SENALES =
  'con señales, se revisa la evaluación de la dirección, sus planes y si hay una incertidumbre material (NIA 570 (Revisada), párrafo 16)';

/** Hay señales en las cifras del cierre, y su papel todavía no entra. */
export function sinSuPapel(de: 'balanza' | 'estados' = 'balanza') {
  const donde = de === 'balanza' ? 'la balanza' : 'los estados financieros';
  const hay = `hay señales sobre la empresa en funcionamiento (2 en ${donde} del cierre) y su papel todavía no entra al alcance`;
  return {
    ...SIN_CONCLUIR,
    situacion: 'falta_papel',
    impide: `${hay}: ${CON_SENALES}`,
    texto: `${conMayuscula(hay)}: ${CON_SENALES}.`,
    renglon: `${conMayuscula(hay)}.`,
    renglon_detalle: `${conMayuscula(CON_SENALES)}.`,
    ...(de === 'estados' && { balanza: [] }),
  };
}

/** No se ven señales, y la balanza del cierre no se pudo leer. */
export function sinSusCifras() {
  const falla = 'sus cuentas de detalle no suman cero';
  const renglon =
    'La balanza del cierre no se pudo leer: pide las cifras de sus estados financieros del cierre y del año anterior.';
  return {
    ...SIN_CONCLUIR,
    ...BASE,
    situacion: 'sin_senales',
    senales: 0,
    no_se_pudo: falla,
    texto: renglon,
    renglon,
    renglon_detalle: `Sin ella no se ven las señales de sus cifras (${falla}). La alerta sigue toda la auditoría (NIA 570 (Revisada), párrafos 10 y 11).`,
  };
}
