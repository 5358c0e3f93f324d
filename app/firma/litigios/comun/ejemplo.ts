// Lo que contestaría el calendario de una empresa inventada con tres abogados.
const carta = (abogado: string, asuntos: readonly string[]) => `# Carta a ${abogado}

**[en papel membretado de la empresa]**

**[lugar y fecha]**

Les pedimos que les contesten directo a nuestros auditores, con copia para nosotros, sobre estos asuntos.

${asuntos.map(uno => `- ${uno}`).join('\n')}

## Qué les pedimos de cada asunto

- De qué se trata y cómo va.
- Qué tan posible es que la empresa pierda: probable, posible o remoto.
- Cuánto podría costarle, con gastos y costas.
- Los honorarios que se les deben, y cualquier otro asunto que no esté aquí.

**[nombre y firma]**<br>Director general
`;

const una = (id: string, abogado: string, asuntos: string[], mas: object) => ({
  id,
  abogado,
  asuntos,
  de: 'fuera',
  falta: [] as string[],
  markdown: carta(abogado, asuntos),
  ...mas,
});

export const ejemplo = () => ({
  ejercicio: '2026',
  situacion: 'en_curso',
  cartas: [
    una('L1', 'Laboralistas Inventados, S.C.', ['A1 · Laboral: la demanda de un chofer'], {
      estado: 'directo',
      confirmacion: 'K1',
      texto:
        'Contestó directo al despacho el 12 de febrero de 2027: la pérdida es probable, por $35,000.00 más de lo registrado.',
    }),
    una(
      'L2',
      'Bufete Figurado, S.C.',
      [
        'A2 · Fiscal: el juicio de nulidad contra un crédito fiscal',
        'A3 · Mercantil: el cobro a un cliente',
      ],
      {
        estado: 'por_la_empresa',
        toca: 'falta_paso',
        confirmacion: 'K2',
        texto:
          'Contestó por medio de la empresa, no directo (NIA 505): falta comprobar con él que la mandó, o hacer otro procedimiento.',
      },
    ),
    una('L3', 'Marcela Supuesta Ríos', ['A4 · Civil: la renta de una bodega'], {
      de: 'casa',
      estado: 'por_mandar',
      falta: ['la fecha', 'la firma de la dirección'],
      texto: 'Falta mandarla.',
    }),
  ],
});
