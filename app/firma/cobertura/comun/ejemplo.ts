// Lo que contestaría el calendario de una empresa inventada sobre sus cuentas importantes, a mediados de octubre.
const PASA = 'Pasa la materialidad de ejecución.';
const PRELIMINAR = 'de enero a septiembre de 2026';
const DESPUES = 'del corte al cierre (de octubre a diciembre de 2026)';
const FINAL = 'la final (los saldos al 31 de diciembre de 2026)';
const TODO = 'de enero a diciembre de 2026, con los saldos al cierre';

const MARKDOWN = `# El año cubierto, ejercicio 2026

1 de 3 cuentas importantes tiene todo el año cubierto; 2 con hueco.

## 1105 Bancos: con hueco

${PASA}

Hueco: ${DESPUES} y ${FINAL}.

- **Cédula sumaria de bancos:** ${PRELIMINAR}.

## 1201 Clientes: cubierta

${PASA}

Revisada todo el año, con sus saldos al cierre.

- **Antigüedad de saldos:** ${TODO}.
- **Cédula sumaria de clientes:** ${TODO}.

## 4100 Ventas: con hueco

Pasa la materialidad de ejecución y tiene un riesgo significativo: fraude en el reconocimiento de ingresos (se presume en toda auditoría).

Hueco: la preliminar (${PRELIMINAR}), ${DESPUES} y ${FINAL}. Falta que lo apruebe una persona: Conciliación de ingresos con CFDI.

- **Conciliación de ingresos con CFDI:** ${PRELIMINAR} (falta que lo apruebe una persona).
- **Notas de crédito posteriores:** va en la visita final.
`;

export const ejemplo = () => ({
  estado: null as string | null,
  texto: '1 de 3 cuentas importantes tiene todo el año cubierto; 2 con hueco.',
  total: 3,
  con_hueco: 2,
  markdown: MARKDOWN,
  cuentas: [
    {
      cuenta: '1105 Bancos',
      rubro: '500',
      razon: PASA,
      cubierta: false,
      texto: `Hueco: ${DESPUES} y ${FINAL}.`,
      papeles: [{ papel: 'Cédula sumaria de bancos', texto: PRELIMINAR }],
    },
    {
      cuenta: '1201 Clientes',
      rubro: '510',
      razon: PASA,
      cubierta: true,
      texto: 'Revisada todo el año, con sus saldos al cierre.',
      papeles: [
        { papel: 'Antigüedad de saldos', texto: TODO },
        { papel: 'Cédula sumaria de clientes', texto: TODO },
      ],
    },
    {
      cuenta: '4100 Ventas',
      rubro: '800',
      cubierta: false,
      razon:
        'Pasa la materialidad de ejecución y tiene un riesgo significativo: fraude en el reconocimiento de ingresos (se presume en toda auditoría).',
      texto: `Hueco: la preliminar (${PRELIMINAR}), ${DESPUES} y ${FINAL}. Falta que lo apruebe una persona: Conciliación de ingresos con CFDI.`,
      papeles: [
        {
          papel: 'Conciliación de ingresos con CFDI',
          texto: `${PRELIMINAR} (falta que lo apruebe una persona)`,
        },
        { papel: 'Notas de crédito posteriores', texto: 'va en la visita final' },
      ],
    },
  ],
});

/** La de una auditoría que todavía no decide sus visitas. */
export const ejemploSinVisitas = () => ({
  estado: 'sin_visitas',
  texto:
    'Las visitas se deciden al preparar la auditoría: sin ellas no se sabe qué meses de cada cuenta revisa cada papel.',
  total: 0,
  con_hueco: 0,
  cuentas: [],
  markdown: '',
});
