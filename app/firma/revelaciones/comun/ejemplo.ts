// Lo que contestaría el calendario de una empresa inventada sobre lo que falta revelar.
const TEXTOS: Readonly<Record<string, string>> = {
  sin_papel:
    '“Revelaciones contra las NIF” no está en el alcance: nadie ha revisado el borrador de las notas contra lo que piden las NIF.',
  en_curso: '“Revelaciones contra las NIF” todavía no lo aprueba una persona.',
  por_anotar: '“Revelaciones contra las NIF” ya está aprobado, y falta anotar lo que dejó.',
  anotada:
    'En el borrador de las notas, 2 revelaciones faltan y 1 no alcanza. Lo revisó “Revelaciones contra las NIF”, que aprobó Laura Campos.',
};

const FALTAN = [
  {
    nif: 'NIF C-13',
    cita: 'NIF C-13, párrafo 61.10',
    tema: 'Partes relacionadas',
    estado: 'falta',
    pendiente: 'P13',
    pide: 'Cuánto se le vendió, se le compró y se le debe a cada parte relacionada, y en qué condiciones',
    falta:
      'La nota de partes relacionadas, porque la renta de la bodega se le paga a un accionista',
  },
  {
    nif: 'NIF D-5',
    cita: 'NIF D-5, sección 61 (el párrafo, por confirmar)',
    tema: 'Arrendamientos',
    estado: 'falta',
    pendiente: 'P17',
    pide: 'Los activos por derecho de uso y cuándo vencen los pagos',
    falta: 'La nota de arrendamientos, con cuándo vencen las rentas de la bodega',
  },
  {
    nif: 'NIF C-19',
    cita: 'NIF C-19, sección 61 (el párrafo, por confirmar)',
    tema: 'Préstamo bancario',
    estado: 'no_alcanza',
    pendiente: 'P18',
    pide: 'La tasa, los vencimientos y las garantías de cada préstamo',
    falta: 'La nota trae la tasa y los vencimientos, y no dice qué se dio en garantía',
  },
].map(una => ({ ...una, carta: true, verificada: false }));

export function ejemplo(situacion = 'anotada') {
  const texto = TEXTOS[situacion] ?? '';
  if (situacion !== 'anotada') return { situacion, texto, faltan: [] };
  return {
    situacion,
    texto,
    preparo: 'empresa',
    quien: 'Laura Campos',
    cuantas: { revelada: 15, falta: 2, no_alcanza: 1, no_aplica: 4 },
    faltan: FALTAN,
  };
}
