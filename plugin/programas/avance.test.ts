import assert from 'node:assert/strict';
import { appendFileSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa } from '../de-prueba.ts';

function auditoria(ejercicios: object = { 2026: {} }) {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  writeFileSync(
    join(cwd, '_control/alta.json'),
    JSON.stringify({ empresa: 'Muestra', ejercicios }),
  );
  return cwd;
}

test('un papel lleva en cada estado sólo lo que es de ese estado, y nadie lo aprueba por una persona', () => {
  const cwd = auditoria();
  const papel = (...args: string[]) =>
    programa('avance.py', args.concat('--rubro', '500', '--nombre', 'conciliacion BANCARIA'), {
      cwd,
    });
  const entrada = {
    rubros: [{ clave: '500', nombre: 'Bancos' }],
    papeles: [{ rubro: '500', nombre: 'Conciliación bancaria' }],
  };
  const alcance = (dada: object) =>
    programa('avance.py', ['alcance', '--desde', '-'], { cwd, entrada: dada }).falla;
  const seguido = { ...entrada.papeles[0], procedimientos: 'Cotejar todo' };
  assert.match(alcance({ ...entrada, papeles: [seguido] })!, /es una lista/);
  assert.equal(alcance(entrada), null);
  // Ninguno se entrega encima de otro: en un archivo no caben todos los signos, ni un nombre tan largo.
  const largo = 'Confirmación de saldos con partes relacionadas, '.repeat(3);
  for (const nombres of [
    ['Partidas > 90 días', 'Partidas < 90 días'],
    [`${largo}por cobrar`, `${largo}por pagar`],
  ]) {
    const dos = nombres.map(nombre => ({ rubro: '500', nombre }));
    assert.match(alcance({ papeles: dos }) ?? '', /quedaría en el mismo archivo/);
  }
  assert.equal(alcance(entrada), null);
  // La clave de un área también llega como número.
  const nomina = {
    rubros: [{ clave: 610, nombre: 'Nómina' }],
    papeles: [{ rubro: 610, nombre: 'Sueldos' }],
  };
  assert.equal(alcance(nomina), null);
  const { rubros, papeles } = programa('avance.py', ['ver'], { cwd }).dicho;
  assert.deepEqual([rubros.at(-1).clave, papeles.at(-1).rubro], ['610', '610']);
  papel('papel', '--estado', 'espera', '--nota', 'Falta el estado de cuenta', '--cierra', 'El PDF');
  assert.equal(
    papel('llego', '--archivo', 'Diciembre.pdf').dicho.papel.llego.archivo,
    'Diciembre.pdf',
  );
  // Que otro archivo no sea el que faltaba no quita el que sí llegó.
  const noEs = ['--no-es', 'Enero.pdf', '--razon', 'Es de enero'];
  assert.ok(papel('llego', ...noEs).dicho.papel.llego);
  // A quien preguntó desde otra compu se le contesta con su nota: se sabe cuándo se volvió a ver.
  assert.ok(papel('papel', '--estado', 'espera', '--nota', 'Falta la página 3').dicho.papel.mirado);
  const listo = papel('papel', '--estado', 'listo', '--corrida', '20261009-180000').dicho.papel;
  assert.deepEqual(Object.keys(listo).sort(), ['corrida', 'desde', 'estado', 'nombre', 'rubro']);
  assert.match(papel('papel', '--estado', 'revisado').falla!, /lo aprueba una persona/);
  const delAsistente = { cwd, entorno: { VAREMO_VEDADO: '/una/lista.json' } };
  const aprobar = [
    'aprobar',
    '--rubro',
    '500',
    '--nombre',
    'Conciliación bancaria',
    '--quien',
    'Ana',
  ];
  assert.match(programa('avance.py', aprobar, delAsistente).falla!, /lo aprueba una persona/);
  // Donde no se deja escribir también se sabe en qué quedó.
  const candado = join(cwd, '_control/.candado');
  rmSync(candado);
  mkdirSync(candado);
  assert.equal(papel('aprobacion').dicho.estado, 'listo');
});

test('el alcance se entiende como muchas veces se escribe, y se completa mientras el papel no se empiece', () => {
  const cwd = auditoria();
  const alcance = (entrada: object) =>
    assert.equal(programa('avance.py', ['alcance', '--desde', '-'], { cwd, entrada }).falla, null);
  const cuentas = [{ cuenta: '1101 Caja', saldo: '$9,427,996.77' }];
  const [arqueo, bancos] = ['Arqueo', 'Bancos'].map(nombre => ({ rubro: 500, nombre }));
  alcance({ rubros: [{ clave: 500, nombre: 'Caja', cuentas }], papeles: [arqueo, bancos] });
  const bancosListo = ['--rubro', '500', '--nombre', 'Bancos', '--estado', 'listo'];
  programa('avance.py', ['papel', ...bancosListo], { cwd });
  const deArqueo = (...procedimientos: string[]) => {
    alcance({ papeles: [{ ...arqueo, procedimientos }] });
    const suyo = programa('avance.py', ['ver'], { cwd }).dicho.papeles[0];
    return [suyo.procedimientos, suyo.ya_no_se_planean];
  };
  // Cambia de plan, y de lo que le quita se sabe; uno en blanco no lo vacía.
  deArqueo('Contar', 'Cotejar los vales.');
  const cortado = [['Contar dos veces'], ['Cotejar los vales.']];
  assert.deepEqual(deArqueo('Contar dos veces', ' '), cortado);
  assert.deepEqual(deArqueo(''), cortado);
  assert.deepEqual(deArqueo('Contar', 'Cotejar los vales, todos'), [
    ['Contar', 'Cotejar los vales, todos'],
    ['Contar dos veces'],
  ]);
  const mas = { procedimientos: ['Contar'], riesgo: 'Que falte' };
  alcance({ papeles: [arqueo, bancos].map(papel => ({ ...papel, ...mas })) });
  // Por su nombre, o con otras mayúsculas, es la misma área: su papel se ve en ella.
  alcance({
    rubros: [{ clave: 'GENERALES', nombre: 'Planeación' }],
    papeles: ['Generales', 'planeacion'].map(rubro => ({ rubro, nombre: rubro })),
  });
  const porSuNombre = ['--rubro', 'Planeación', '--nombre', 'Generales', '--estado', 'pendiente'];
  assert.equal(programa('avance.py', ['papel', ...porSuNombre], { cwd }).falla, null);
  const { rubros, papeles } = programa('avance.py', ['ver'], { cwd }).dicho;
  assert.deepEqual([rubros[0].clave, rubros[0].cuentas[0].saldo], ['500', 9427996.77]);
  assert.deepEqual(
    papeles.map((uno: { rubro: string; riesgo?: string }) => [uno.rubro, uno.riesgo]),
    [
      ['500', 'Que falte'],
      ['500', undefined],
      ['GENERALES', undefined],
      ['GENERALES', undefined],
    ],
  );
});

test('los saldos de otra balanza, o una cuenta más, no le quitan a su área las demás ni qué papel las revisa', () => {
  const cwd = auditoria();
  const anotar = (rubro: object) => {
    const entrada = { rubros: [{ clave: '500', ...rubro }] };
    assert.equal(programa('avance.py', ['alcance', '--desde', '-'], { cwd, entrada }).falla, null);
    return programa('avance.py', ['ver'], { cwd }).dicho.rubros[0];
  };
  const caja = { cuenta: '1101 Caja', saldo: 10, papeles: ['Arqueo'] };
  const banco = { cuenta: '1102-01 Banco Uno', saldo: 20 };
  anotar({ nombre: 'Bancos', cuentas: [caja, banco] });
  const otra = { cuenta: '1103 Inversiones', saldo: 30 };
  const { nombre, cuentas } = anotar({ cuentas: [{ cuenta: '1101', saldo: 15 }, otra] });
  assert.deepEqual([nombre, cuentas], ['Bancos', [{ ...caja, saldo: 15 }, banco, otra]]);
  const quedan = anotar({ cuentas: [{ cuenta: '1102-01', sale: true }] }).cuentas;
  assert.deepEqual(quedan, [{ ...caja, saldo: 15 }, otra]);
  // Sus números van con espacios, o es el de la que las junta.
  const [uno, dos] = ['1104 01 Dólares', '1104 02 Euros'].map(cuenta => ({ cuenta, saldo: 1 }));
  const [tres, cuatro] = ['1105 Banco Tres', '1105 Banco Cuatro'].map(cuenta => ({
    cuenta,
    saldo: 1,
  }));
  anotar({ cuentas: [uno, dos, tres, cuatro] });
  const todas = anotar({ cuentas: [{ ...cuatro!, saldo: 2 }] }).cuentas;
  assert.deepEqual(todas.slice(2), [uno, dos, tres, { ...cuatro, saldo: 2 }]);
});

test('con dos años abiertos se dice de cuál es: ni se adivina ni se anota en el otro', () => {
  const cwd = auditoria({ 2025: {}, 2026: {} });
  const papeles = [{ rubro: '500', nombre: 'Arqueo' }];
  const entrada = { rubros: [{ clave: '500', nombre: 'Caja' }], papeles };
  const alcance = ['alcance', '--desde', '-'];
  const sinDecir = programa('avance.py', alcance, { cwd, entrada });
  assert.match(sinDecir.falla!, /tiene abiertos 2025 y 2026/);
  // Quien abre el programa ya lo dijo; el de otra auditoría no dice nada de ésta.
  const en = (ano: string, de = cwd) => ({ cwd, entrada, entorno: { VAREMO_EN: `${de}//${ano}` } });
  assert.match(programa('avance.py', alcance, en('2025', '/otra')).falla!, /di de cuál/);
  assert.equal(programa('avance.py', alcance, en('2025')).falla, null);
  const deEse = (ano: string) =>
    programa('avance.py', ['ver', '--ejercicio', ano], { cwd }).dicho.papeles.length;
  assert.deepEqual([deEse('2025'), deEse('2026')], [1, 0]);
  // Lo que es de toda la auditoría no lo pregunta: la aplicación lo corre sola.
  assert.equal(programa('del_equipo.py', ['dicho', '--rid', 'r1'], { cwd }).falla, null);
});

test('la preparación dice cuánto tardó, y la que se hace otra vez se cuenta desde el principio', () => {
  const cwd = auditoria();
  const inicio = new Date(Date.now() - 90 * 60_000).toISOString();
  const preparacion = { estado: 'en_curso', inicio, desde: inicio };
  const ejercicios = { 2026: { preparacion } };
  writeFileSync(join(cwd, '_control/avance.json'), JSON.stringify({ version: 1, ejercicios }));
  const poner = (estado: string) =>
    programa('avance.py', ['preparacion', '--estado', estado], { cwd }).dicho.preparacion;
  assert.equal(poner('lista').tardo_min, 90);
  const otra = poner('en_curso');
  assert.deepEqual([otra.tardo_min, otra.inicio > inicio], [undefined, true]);
});

test('el papel que sólo esperaba un pendiente se sabe en cuanto se resuelve, aunque no llegue ningún archivo', () => {
  const cwd = auditoria();
  const correr = (nombre: string, args: string[], entrada?: object) =>
    programa(nombre, args, { cwd, entrada }).dicho;
  const papel = { rubro: '500', nombre: 'Vehículos' };
  correr('avance.py', ['alcance', '--desde=-'], {
    rubros: [{ clave: papel.rubro, nombre: 'Activo fijo' }],
    papeles: [{ ...papel, estado: 'espera', nota: 'Falta saber de quién es la camioneta.' }],
  });
  correr('pendientes.py', ['nuevo', '--desde=-'], {
    titulo: 'La camioneta',
    observado: 'Sin tarjeta',
    pregunta: '¿De quién es?',
    fundamento: { cita: 'NIA 500', por_que: 'Lo prueba' },
    detiene: true,
    rubro: papel.rubro,
    papel: papel.nombre,
  });
  const seResolvio = () => correr('avance.py', ['ver']).papeles[0].ya_se_resolvio;
  assert.equal(seResolvio(), undefined);
  correr('pendientes.py', ['cerrar', '--id=P1', '--texto=Es del socio']);
  assert.deepEqual(seResolvio(), ['P1']);
});

test('una respuesta a un pendiente nunca se pierde: ni a medio cierre ni si cambió lo recomendado', () => {
  const cwd = auditoria();
  const correr = (args: string[], entrada?: unknown) =>
    programa('pendientes.py', args, { cwd, entrada });
  const contestar = (fecha: string, texto: string) =>
    appendFileSync(
      join(cwd, '_control/respuestas_pendientes.jsonl'),
      `${JSON.stringify({ fecha, id: 'P1', texto, quien: 'Ana', eleccion: 'asi' })}\n`,
    );
  const { id } = correr(['nuevo', '--desde', '-'], {
    titulo: '**¿Se registra?**',
    observado: 'Un depósito sin factura',
    pregunta: '¿De qué es?',
    recomendacion: 'Pedir la factura',
    fundamento: {
      cita: 'NIA 500, párrafo 6 (por verificar)',
      por_que: 'Sin ella no hay evidencia',
    },
  }).dicho;
  assert.equal(id, 'P1');
  const cambiar = (cambios: object) =>
    correr(['actualizar', '--id=P1', '--desde=-'], cambios).falla;
  assert.match(cambiar({ vence: '2026-10-12' })!, /un registro/);
  assert.match(cambiar({ vence: { fecha: 'el lunes' } })!, /Los días van/);
  assert.equal(cambiar({ vence: { fecha: '2026-10-12', por: 'para cerrar bancos' } }), null);
  // La relación de las facturas de una muestra queda entera; lo que no cabe, lo dice.
  const conFacturas = (cuantas: number) => {
    const comprobado = 'Falta la factura A-1024 de Aceros del Norte, por $1,250,000.00. '.repeat(
      cuantas,
    );
    assert.equal(cambiar({ comprobado }), null);
    return correr(['ver', '--id=P1']).dicho[0].comprobado;
  };
  assert.match(conFacturas(900), /lo demás no cupo\)$/);
  assert.equal(conFacturas(80).match(/\$1,250,000\.00/g).length, 80);
  // Lo que se anotó mal se corrige o se le quita.
  const mal = {
    monto: 185000,
    detiene: true,
    para_el_cliente: { area: 'Bancos', pide: 'Su factura' },
  };
  assert.equal(cambiar(mal), null);
  assert.match(cambiar({ monto: '18 mil' })!, /en pesos/);
  assert.equal(cambiar({ monto: 18500, detiene: false, para_el_cliente: null }), null);
  const [quedo] = correr(['ver', '--id=P1']).dicho;
  assert.equal(quedo.titulo, '¿Se registra?');
  assert.equal(quedo.fundamento.cita, 'NIA 500, párrafo 6');
  assert.deepEqual([quedo.monto, quedo.detiene, quedo.para_el_cliente], [18500, false, undefined]);
  contestar('2026-10-09T10:00:00.000Z', 'Así, como lo recomienda el asistente: Pedir la factura');
  const [primera] = correr(['respuestas']).dicho;
  assert.equal(primera.cambio, false);
  contestar('2026-10-09T10:00:05.000Z', 'Mejor ajústalo');
  const cerrar = (hasta: string) =>
    correr(['cerrar', '--id', id, '--texto', 'Ya', '--hasta', hasta]);
  assert.match(cerrar(primera.fecha).falla!, /respuesta que no has leído/);
  const [segunda] = correr(['respuestas']).dicho;
  assert.deepEqual([segunda.texto, segunda.cambio], ['Mejor ajústalo', true]);
  assert.equal(cerrar(segunda.fecha).dicho.pendiente.estado, 'resuelta');
  assert.deepEqual(correr(['respuestas']).dicho, []);
});

test('lo que contesta una persona queda una vez, con sus palabras exactas, aunque conteste desde dos pantallas', () => {
  const cwd = auditoria();
  const correr = (args: string[], entrada?: unknown, entorno = {}) =>
    programa('pendientes.py', args, { cwd, entrada, entorno });
  const nuevo = {
    titulo: '¿Se registra?',
    observado: 'Un depósito sin factura',
    pregunta: '¿De qué es?',
    recomendacion: 'Pedir la factura',
    fundamento: { cita: 'NIA 500, párrafo 6', por_que: 'Sin ella no hay evidencia' },
  };
  correr(['nuevo', '--desde', '-'], nuevo);
  const contestar = (dicha: object, entorno = {}) =>
    correr(['contestar', '--id', 'P1', '--desde', '-'], { quien: 'Ana', ...dicha }, entorno);
  const faltan = () => correr(['respuestas']).dicho;
  const asi = { eleccion: 'asi', recomendacion: 'Pedir la factura' };

  assert.match(contestar({ ...asi, quien: ' ' }).falla!, /quién contesta/);
  assert.match(contestar({ ...asi, recomendacion: 'Otra' }).falla!, /cambió lo que recomienda/);
  const leido = { ...nuevo, observado: 'Doce depósitos sin factura' };
  assert.match(contestar({ ...asi, leido }).falla!, /cambió lo que dice ese pendiente/);
  assert.match(contestar(asi, { VAREMO_VEDADO: '/una/lista.json' }).falla!, /una persona/);
  assert.deepEqual(faltan(), []);

  // El mismo clic, dos veces.
  const { respuesta } = contestar(asi).dicho;
  assert.deepEqual(contestar(asi).dicho.respuesta, respuesta);
  // Otra pantalla que no la había visto; después de verla, sí la cambia.
  const suya = {
    quien: 'Luis',
    texto: ' Es un préstamo:\n“5 %” {a 2 años}\n',
    eleccion: 'platicado',
  };
  assert.match(contestar(suya).falla!, /Ana ya lo contestó/);
  // Lo ya aplicado con un reloj adelantado no se traga lo que se conteste después.
  const fecha = '2999-01-01T00:00:00.000Z';
  const atendido = () => correr(['atendido', '--id', 'P1', '--hasta', fecha]).falla;
  assert.match(atendido()!, /la fecha de la respuesta que leíste/);
  appendFileSync(
    join(cwd, '_control/respuestas_pendientes.jsonl'),
    `${JSON.stringify({ ...respuesta, fecha })}\n`,
  );
  assert.equal(atendido(), null);
  contestar(suya);
  assert.deepEqual(
    faltan().map(({ texto, quien, cambio }: Record<string, unknown>) => [texto, quien, cambio]),
    [['Es un préstamo:\n“5 %” {a 2 años}', 'Luis', false]],
  );
  correr(['cerrar', '--id', 'P1', '--texto', 'Ya', '--hasta', faltan()[0].fecha]);
  assert.match(contestar(asi).falla!, /ya no está abierto: “Es un préstamo: “5 %”/);
});

test('lo que llegó no parece otra cosa por un folio fiscal ni por el nombre de la empresa, ni si es del despacho', () => {
  const [cwd, espejo, equipo] = [carpetaPasajera(), carpetaPasajera(), carpetaPasajera()];
  const factura = '861b1a3b-4521-46a0-96bf-7ce9c74ffa1c';
  const papeles = [
    'El estado de cuenta 4521',
    `La factura ${factura.toUpperCase()}`,
    'La balanza de mayo',
    'La balanza de enero',
  ].map((cierra, n) => ({ rubro: '500', nombre: `Papel ${n}`, estado: 'espera', cierra }));
  mkdirSync(join(cwd, '_control'));
  mkdirSync(join(espejo, 'archivos'));
  for (const uno of [`${factura}.xml`, 'Balanza enero Distribuidora Mayo.xlsx'])
    writeFileSync(join(espejo, 'archivos', uno), '');
  const delDespacho = 'Cédula del estado de cuenta 4521.xlsx';
  mkdirSync(join(equipo, 'archivos'));
  writeFileSync(join(equipo, 'archivos', delDespacho), '');
  for (const [cual, suyo] of Object.entries({
    alta: { espejos: { cliente: espejo, equipo } },
    avance: { papeles },
    filtro: { [delDespacho]: { es: 'despacho' } },
  }))
    writeFileSync(
      join(cwd, `_control/${cual}.json`),
      JSON.stringify({ empresa: 'Distribuidora Mayo', ejercicios: { 2026: suyo } }),
    );
  const parecen = programa('esperas.py', ['revisar'], { cwd }).dicho.papeles;
  assert.deepEqual(
    parecen.map((uno: { nombre: string }) => uno.nombre),
    ['Papel 1', 'Papel 3'],
  );
});
