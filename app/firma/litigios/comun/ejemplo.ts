// Lo que contestaría el calendario de una empresa inventada con tres abogados.
const carta = (abogado: string, asuntos: readonly string[]) => `# Carta a ${abogado}

**[en papel membretado de la empresa]**

**[lugar y fecha]**

Nuestros auditores, **[nombre del despacho]**, revisan los estados financieros de Comercializadora Añil, S.A. de C.V. al 31 de diciembre de 2026. Pedimos que su respuesta, sobre los litigios y las reclamaciones a su cargo o en que contamos con su asesoría, les llegue directo a ellos, en **[correo o domicilio del despacho]**, con copia para nosotros.

## Los asuntos que conocemos

${asuntos.map(uno => `- ${uno}.`).join('\n')}

## Qué pedimos de cada asunto

- De qué se trata y cómo va.
- Qué tan posible es que la empresa pierda: probable, posible o remoto.
- Cuánto podría costarle, con gastos y costas.
- Sus honorarios por pagar al 31 de diciembre de 2026.

Si hay otro asunto que no esté aquí, o algo de lo que decimos no es así, pedimos que también se diga, y que se incluya lo que pase hasta el día de su respuesta.

<br><br>**[nombre y firma]**<br>**[cargo]**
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
        'Se mandó el 8 de enero de 2027 por correo. Contestó directo al despacho el 12 de febrero de 2027: la pérdida es probable, por $35,000.00 más de lo registrado.',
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
          'Se mandó el 8 de enero de 2027 por correo. Contestó por medio de la empresa el 2 de febrero de 2027. Comprobar con el abogado que él la mandó: llegó por medio de la empresa, no directo (NIA 505, párrafo 10).',
      },
    ),
    una('L3', 'Marcela Supuesta Ríos', ['A4 · Civil: la renta de una bodega'], {
      de: 'casa',
      estado: 'por_mandar',
      falta: ['la fecha', 'la firma de la dirección'],
      texto:
        'Falta mandarla: la dirección la prepara en su papel y la firma, y la manda el despacho (NIA 501, párrafo 10).',
    }),
  ],
});
