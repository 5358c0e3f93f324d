// Lo que contestaría el calendario de una empresa inventada sobre los documentos de su cierre.
const OIR = [
  'Resumen para el socio.',
  'Comercializadora Añil, S.A. de C.V., ejercicio terminado el 31 de diciembre de 2026.',
  '2 cosas no dejan fechar el informe.',
  'Están aprobados 31 de 34 papeles.',
  'De 8 riesgos, falta concluir uno.',
  'De los ajustes propuestos, la empresa ya aceptó 2 y no aceptó uno.',
  'Las cifras del cierre no dan señales de que la empresa deje de operar.',
].join('\n');

/**
 * Builds the common shape of a document. The title is used twice, as a field and as the heading of
 * the markdown: title 'X' with body 'Y' gives '# X', a blank line and 'Y'. oir starts empty, and a
 * document with a text to listen to overrides it after the spread, as 'socio' does.
 */
const documento = (
  clave: string,
  titulo: string,
  para: string,
  falta: string[],
  cuerpo: string,
) => ({ clave, titulo, para, falta, markdown: `# ${titulo}\n\n${cuerpo}\n`, oir: '' });

/**
 * The scene leans on this data: the order of the five keys is compared literally, and the length
 * of falta decides the chip, so removing one of the three entries of 'gobierno' would break “Le
 * faltan 3 datos”. alLegajo sets two fields at once, al_legajo for the whole set and completado on
 * the memorandum, the only document that carries it. Without an argument, both are false.
 */
export const ejemploCierre = (alLegajo = false) => ({
  al_legajo: alLegajo,
  documentos: [
    {
      ...documento(
        'memorandum',
        'Memorándum de finalización',
        'Para el legajo: lo revisa y lo firma el responsable de la auditoría.',
        [
          'si la materialidad sigue siendo adecuada con las cifras finales',
          'la conclusión de quien firma',
        ],
        'Están aprobados 31 de 34 papeles.',
      ),
      completado: alLegajo,
    },
    documento(
      'gobierno',
      'Comunicación con los encargados del gobierno',
      'Para los encargados del gobierno de la empresa: la revisa y la firma el responsable de la auditoría, y la manda el despacho.',
      [
        'las prácticas contables (inciso a)',
        'las dificultades importantes (inciso b)',
        'a quién va dirigida',
      ],
      'Estamos por terminar la auditoría de los estados financieros de Comercializadora Añil, S.A. de C.V. al 31 de diciembre de 2026.',
    ),
    {
      ...documento(
        'socio',
        'Resumen para el socio',
        'Sólo para el socio que firma: no se le manda al cliente.',
        [],
        '2 cosas no dejan fechar el informe.',
      ),
      oir: OIR,
    },
    documento(
      'manifestaciones',
      'Carta de manifestaciones de la dirección',
      'La firma la dirección y se dirige al despacho; se fecha lo más cerca posible del informe y nunca después.',
      ['quién la firma por la dirección', 'la fecha'],
      'Les entregamos esta carta por su auditoría de los estados financieros de Comercializadora Añil, S.A. de C.V. al 31 de diciembre de 2026.',
    ),
    documento(
      'junta',
      'Junta de cierre, presentación y minuta',
      'Para la junta con el cliente: la minuta se completa al terminarla.',
      ['lo que se acordó en la junta'],
      'La dirección firma la carta de manifestaciones con la fecha del informe.',
    ),
  ],
});
