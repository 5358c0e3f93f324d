// Lo que contestaría el calendario de una empresa inventada sobre su carta del año pasado.
const TEXTO =
  'De las 3 observaciones de la carta del año pasado, el cliente corrigió una, una sigue igual y una está por revisar.';

export const ejemplo = () => ({
  total: 3,
  texto: TEXTO,
  cuantas: { corregida: 1, sigue: 1, por_revisar: 1 },
  siguen: 1,
  observaciones: [
    {
      id: 'O1',
      titulo: 'Conciliaciones bancarias sin firma de revisión',
      area: 'Tesorería',
      estado: 'corregida',
      observado: 'Las conciliaciones no tenían quién las revisó.',
      seguimiento: [
        {
          estado: 'corregida',
          prueba: 'Papel Conciliaciones bancarias',
          que: 'Las de enero a septiembre las firma el contralor.',
        },
      ],
    },
    {
      id: 'O2',
      titulo: 'Sin estimación de cuentas incobrables',
      area: 'Cobranza',
      estado: 'sigue',
      significativa: true,
      observado: 'No se estima lo que no se va a cobrar, aunque hay saldos de más de un año.',
      seguimiento: [
        {
          estado: 'sigue',
          prueba: 'Papel Antigüedad de saldos',
          que: 'La balanza de septiembre sigue sin estimación, con $312,400 vencidos de más de un año.',
        },
      ],
    },
    {
      id: 'O3',
      titulo: 'Inventario físico sin instructivo',
      area: 'Almacén',
      estado: 'por_revisar',
      seguimiento: [],
      observado: 'El conteo de diciembre se hizo sin instrucciones por escrito.',
    },
  ],
  notas: {
    O2: 'va otra vez, y pesa más, porque no corregir lo que ya se comunicó es un indicador de deficiencia significativa (NIA 265, A7).',
  },
  markdown: `# El seguimiento de la carta del año pasado\n\n${TEXTO}\n\n## Conciliaciones bancarias sin firma de revisión: corregida\n`,
});
