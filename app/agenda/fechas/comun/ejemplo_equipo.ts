// La independencia del equipo de una auditoría inventada, como la contestaría el calendario.
type Caso = 'falta' | 'completa' | 'amenaza';

export function ejemploDelEquipo(caso: Caso = 'falta', anio = '2026') {
  const cubierta = (dia: string) => ({ estado: 'cubierta', confirmo: `${anio}-${dia}` });
  const porConfirmar = {
    estado: 'sin_confirmar',
    por_que: `todavía no confirma la de ${anio}`,
  };
  const personas = [
    {
      nombre: 'Julián Ortega',
      id: 'p1',
      papel: 'firma el informe',
      yo: false,
      ...cubierta('01-12'),
    },
    {
      nombre: 'Rosa Peña',
      id: 'titular',
      papel: 'revisó papeles',
      yo: false,
      ...cubierta('01-15'),
    },
    {
      nombre: 'Ana Solís',
      id: 'p2',
      papel: 'lleva la auditoría',
      yo: true,
      ...(caso === 'falta' ? porConfirmar : cubierta('02-03')),
    },
    ...(caso === 'completa'
      ? []
      : [
          {
            nombre: 'Luis Mora',
            id: 'p3',
            papel: 'lleva la auditoría en otra compu',
            yo: false,
            estado: 'amenaza',
            por_que: 'anotó una amenaza con esta empresa que falta decidir',
          },
        ]),
  ];
  const son = (estado: string) => personas.filter(una => una.estado === estado).length;
  return {
    anio,
    personas,
    cubiertas: son('cubierta'),
    faltan: son('sin_confirmar'),
    amenazas: son('amenaza'),
    completa: caso === 'completa',
    deciden: ['Rosa Peña'],
    puede_decidir: false,
    declaraciones: false,
  };
}
