// Lo que contestaría el calendario de una empresa inventada ya fechado su informe, una semana antes del último día para
// cerrar su legajo; o ya cerrado. Cada vez es otro: quien lo recibe lo puede cambiar.
const HECHAS = [
  ['visita_preliminar', 'La visita preliminar', 'Cubre de enero a septiembre de 2026.'],
  ['visita_final', 'La visita final', 'Cubre de octubre a diciembre de 2026.'],
  ['carta', 'La carta de encargo', 'Se firmó el 1 de agosto de 2026.', 'NIA 210, párrafo 10'],
  [
    'independencia',
    'La independencia del equipo',
    'La confirmaron el 3 de agosto de 2026.',
    'NIA 220 (Revisada), párrafo 21',
  ],
  ['informe', 'El informe', 'Se fechó el 28 de marzo de 2027.'],
  [
    'asamblea',
    'Los estados financieros, para la asamblea',
    'Los accionistas los recibieron 15 días antes.',
    'LGSM, artículos 173 y 181',
  ],
  ['dictamen', 'El dictamen fiscal', 'Se presentó al SAT.', 'CFF, artículo 32-A'],
] as const;

const HASTA = 'A más tardar el 27 de mayo de 2027, 60 días después de la fecha del informe.';

export function ejemploAlCierre(cerrado = false) {
  const legajo = {
    clave: 'legajo',
    fundamento: 'NIA 230, párrafo A21',
    ...(cerrado
      ? { titulo: 'El legajo', texto: 'Se cerró el 20 de mayo de 2027.', estado: 'hecho' }
      : {
          titulo: 'Cerrar el legajo',
          texto: HASTA,
          estado: 'proxima',
          cuando: 'en 7 días',
          fecha: '2027-05-27',
          aviso: true,
        }),
  };
  const hechas = HECHAS.map(([clave, titulo, texto, fundamento]) => ({
    clave,
    titulo,
    texto,
    estado: 'hecho',
    ...(fundamento && { fundamento }),
    ...(clave === 'informe' && { fecha: '2027-03-28' }),
  }));
  return {
    ejercicio: '2026',
    hoy: '2027-05-20',
    calendario: cerrado ? [...hechas, legajo] : [legajo, ...hechas],
    avisos: cerrado ? [] : [legajo],
    legajo: {
      informe_fechado: '2027-03-28',
      limite: '2027-05-27',
      cambio: null,
      cerrado: cerrado ? '2027-05-20' : null,
      quien: cerrado ? 'Laura Campos' : null,
    },
  };
}
