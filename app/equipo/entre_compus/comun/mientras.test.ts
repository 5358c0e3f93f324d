import assert from 'node:assert/strict';
import test from 'node:test';
import { mientras } from './mientras.ts';
import type { Espera } from './registros.ts';

const LUNES = Date.parse('2026-11-02T10:00:00.000Z');
const a = (hora: string) => `2026-11-02T${hora}:00.000Z`;
const papel = (nombre: string, estado: string, desde: string, aprobo?: string) => ({
  id: nombre,
  rubro: '500',
  nombre,
  estado,
  desde: a(desde),
  ...(aprobo && { aprobo }),
});
const ana = { compu: 'a', persona: 'Ana Solís' };

test('lo que pasó en las otras compus se cuenta por quién aprobó y en qué va, también si llega tarde', () => {
  const espera = {
    activo: true,
    compus: [
      {
        ...ana,
        papeles: [
          papel('Arqueo', 'revisado', '10:05', 'Ana Solís'),
          papel('Corte', 'revisado', '10:06', 'Julián Ortega'),
          papel('Bancos', 'revisado', '10:07', 'Ana Solís'),
          // Ya le corrigieron el nombre.
          {
            ...papel('Nómina', 'revisado', '10:08', 'Luis Mroa'),
            respondida: { mia: true, eleccion: 'aprobar', quien: 'Luis Mroa' },
          },
          papel('Pagos', 'revisado', '10:08', 'Luis Mora'),
          papel('Clientes', 'listo', '10:09'),
          // De un riesgo significativo: falta la firma del socio.
          { ...papel('Ingresos', 'listo', '10:09'), primera_firma: 'Ana Solís' },
          { ...papel('Ventas', 'listo', '10:09'), primera_firma: 'Luis Mora' },
          papel('De ayer', 'listo', '09:00'),
        ],
      },
    ],
  } as Espera;
  const dichas = (vistos: Record<string, string> = {}) =>
    mientras(espera, { papeles: LUNES, juntado: LUNES, vistos }, 'Luis Mora').map(
      ({ texto, papeles }) => `${texto} (${papeles.join(', ')})`,
    );
  const todas = [
    'Ana Solís aprobó 2 papeles (Arqueo, Bancos)',
    'Julián Ortega aprobó 1 papel, en la compu de Ana Solís (Corte)',
    'Ana Solís aprobó 1 papel: espera al socio que firma (Ingresos)',
    '1 terminó en la compu de Ana Solís: espera revisión (Clientes)',
  ];
  assert.deepEqual(dichas(), todas);
  // Lo último que había llegado de ella era de las 10:06, aunque alguien picara «Entendido» después.
  assert.deepEqual(dichas({ a: a('10:06') }), [
    'Ana Solís aprobó 1 papel (Bancos)',
    ...todas.slice(2),
  ]);
  // Lo que aprobó quien pregunta no es noticia, pero que alguien le cambie su copia, sí.
  const [, , , nomina] = espera.compus![0]!.papeles!;
  nomina!.copia = { apartada: { archivo: 'Nómina (cambiado).xlsx', cuando: a('11:00') } };
  const cambiada = 'Alguien cambió en la carpeta del equipo un papel que aprobaste';
  assert.deepEqual(dichas(), [...todas, `${cambiada} (Nómina: “Nómina (cambiado).xlsx”.)`]);
});

test('lo que se juntó dice qué quedó y qué volver a anotar', () => {
  const decir = (...unos: object[]) => {
    const cambiado = unos.map(uno => ({ cuando: a('11:00'), de: ana, ...uno }));
    const espera = { activo: true, compus: [], cambiado } as unknown as Espera;
    const desde = { papeles: Infinity, juntado: LUNES, vistos: {} };
    const partes = mientras(espera, desde, '');
    return partes.flatMap(({ texto, que, papeles }) => [texto, que, ...(papeles ?? [])]).join('\n');
  };
  assert.match(
    decir({ que: 'conflicto', mia: true, copia: 'x (1).json', carpeta: 'c', buena: 'x.json' }),
    /lo que deja esta compu\. Varemo no la usa ni la borra: sigue con el archivo bueno\. .*\nLa copia: “x \(1\)\.json”, en la carpeta “c”\.\nLa buena: “x\.json”, junto a ella\.$/s,
  );
  assert.match(
    decir(...['x (1)', 'x-Compu 2'].map(copia => ({ que: 'conflicto', copia, buena: 'x.json' }))),
    /^Hay 2 copias en conflicto.*\nSon otras versiones de lo que deja la compu de Ana Solís.*“x \(1\)”; la buena es “x\.json”\.\n“x-Compu 2”[^\n]*$/s,
  );
  const renglones = { renglones: ['- Uno.', '- Dos.'], renglones_total: 3 };
  assert.match(
    decir({ que: 'preparado', nombre: 'la ficha de la empresa', ...renglones }),
    /^Esta compu y la compu de Ana Solís cambiaron a la vez la ficha de la empresa\n.*\n- Uno\.\n- Dos\.\nY 1 renglón más\.$/s,
  );
  const versiones = [{ donde: 'El rubro 500', aqui: 'nada', quedo: 'Caja' }];
  assert.match(
    decir({ que: 'alcance', nombre: 'los rubros del alcance', versiones }),
    /Lo demás se juntó; .*\nEl rubro 500: aquí no había nada; quedó “Caja”\.$/s,
  );
  assert.match(
    decir({
      que: 'sin_acceso',
      versiones: [{ donde: 'Caja' }, { donde: 'Bancos' }],
      quedaron: ['Falta la póliza'],
    }),
    /^2 papeles que llevaba la compu de Ana Solís volvieron a estar por hacer\nA esa compu se .*\nCaja\nBancos\n1 pendiente de la compu de Ana Solís ya no lo sigue nadie\n.*\nFalta la póliza$/,
  );
  assert.match(
    decir({ que: 'sin_acceso', versiones: [], quedaron: ['Falta la póliza'] }),
    /^1 pendiente de/,
    'sus papeles ya estaban aprobados',
  );
  const fuera = [{ donde: 'Caja', aqui: 'Julián Ortega', quedo: 'No hay caja.' }];
  assert.match(
    decir({ que: 'salio', versiones: fuera }),
    /salió del alcance\n.*\n“Caja”: Julián Ortega dijo “No hay caja”\.$/,
  );
  const deshecha = [{ donde: 'Inventarios', aqui: 'Ana Solís' }];
  assert.match(
    decir({ que: 'deshecha', versiones: deshecha }),
    /^1 papel aprobado volvió .*\nLa compu de .* regresó .* aprobarlo otra vez\.\nInventarios: lo había aprobado Ana Solís\.$/,
  );
  const revisa = [{ donde: 'José Ruiz', aqui: 'Rosa Peña', quedo: '2027-01-01' }];
  assert.match(
    decir({ que: 'sin_su_revision', versiones: revisa }),
    /^El informe se fechó sin terminar.*\n.*La fecha se queda.*\nRosa Peña ya .* José Ruiz\.$/,
  );
  assert.equal(decir({ que: 'alcance', cuando: a('09:00') }), '', 'lo ya leído no se repite');
});

test('lo que no se aplicó del otro año dice de cuál es, y lo que se escribió no se pierde', () => {
  const una = { rid: 'r', clase: 'pendiente', id: 'P3', eleccion: 'asi', fecha: a('11:00') };
  const platica = { ...una, eleccion: 'platica', texto: 'Falta la póliza.', ejercicio: '2026' };
  const no_aplicadas = [...['2025', '2026'].map(ejercicio => ({ ...una, ejercicio })), platica];
  const espera: Espera = { activo: true, ejercicio: '2026', compus: [], no_aplicadas };
  const [dicha] = mientras(espera, { papeles: LUNES, juntado: LUNES, vistos: {} }, '');
  assert.deepEqual(dicha?.papeles, [
    '“Así” en P3, de 2025: Cambió en su compu.',
    '“Así” en P3: Cambió en su compu.',
    '“Tu mensaje” en P3: Cambió en su compu. Se escribió: “Falta la póliza.”',
  ]);
  // Lo que decidió para todas ya viene con sus palabras.
  const de_todas = {
    ...una,
    ejercicio: '2026',
    clase: 'de_todas',
    titulo: 'Quedarse con el de Luis',
  };
  const conOtro = {
    ...espera,
    no_aplicadas: [{ ...de_todas, razon: 'Ana ya había aprobado el suyo' }],
  };
  assert.deepEqual(
    mientras(conOtro, { papeles: LUNES, juntado: LUNES, vistos: {} }, '')[0]?.papeles,
    ['Quedarse con el de Luis: Ana ya había aprobado el suyo.'],
  );
  // Allá se negó con su reloj atrasado, y llegó después del último «Entendido»: todavía no se ha leído.
  const deAna = { ...espera, no_aplicadas: [{ ...platica, compu: 'a' }] };
  const leido = (publicado: string) =>
    mientras(deAna, { papeles: 0, juntado: Date.parse(a('12:00')), vistos: { a: publicado } }, '')
      .length;
  assert.deepEqual([leido(a('10:30')), leido(a('11:30'))], [1, 0]);
});
