import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa } from '../../de-prueba.ts';

const DE_ALGUIEN = 'Préstamo de Añil a Juan Quexpil';
const PAPELES = ['Bancos', 'Caja', 'Clientes', 'Sin instructivo', 'Sólo leído', DE_ALGUIEN];

function auditoria(): string {
  const trabajo = carpetaPasajera();
  const dejar = (ruta: string, dice: unknown) =>
    writeFileSync(join(trabajo, ruta), typeof dice === 'string' ? dice : JSON.stringify(dice));
  for (const carpeta of ['_control', 'instructivos']) mkdirSync(join(trabajo, carpeta));
  dejar('_control/alta.json', { empresa: 'Añil', ejercicios: { 2026: {}, 2027: {} } });
  const papeles = PAPELES.map(nombre => ({
    rubro: '500',
    nombre,
    estado: 'listo',
    corrida: 'uno',
  }));
  const rubros = [{ clave: '500', nombre: 'Efectivo' }];
  const delAno = { rubros, papeles };
  dejar('_control/avance.json', { version: 1, ejercicios: { 2026: delAno, 2027: delAno } });
  const normas =
    'NIA 505 y 520 (por verificar), párrafos 7 y A5; NIF C-1; CFF, artículo 28, fracciones I y IV.';
  dejar(
    'instructivos/BANCOS.md',
    `# Bancos\n\n- **Qué comprueba:** que hay dinero.\n- **Normas:** ${normas}`,
  );
  dejar('instructivos/Caja.md', 'Qué comprueba: que está completa');
  dejar('instructivos/Clientes.md', 'Qué comprueba: que deben');
  dejar(`instructivos/${DE_ALGUIEN}.md`, 'Qué comprueba: que se prestó');
  const entendio = { corrida: 'uno', entiende: true, hizo: 'se contó el dinero' };
  const lectura = { rubro: '500', papel: 'Caja', ...entendio, concluyo: 'está completo' };
  const sinFicha = { ...lectura, papel: 'Sólo leído' };
  dejar('_control/lector.json', { ejercicios: { 2026: [lectura, sinFicha] } });
  return trabajo;
}

test('la tarjeta sale de la ficha del instructivo o de quien lo leyó; sin nada de eso no hay', () => {
  const cwd = auditoria();
  const explicar = (papel: string) =>
    programa('tutor.py', ['explicar', '--ejercicio=2026', '--rubro=500', `--papel=${papel}`], {
      cwd,
    }).dicho;
  const { pregunta, ...bancos } = explicar('bancos');
  assert.deepEqual(bancos, {
    hay: true,
    probo: 'Que hay dinero.',
    norma:
      'La NIA 505, sobre confirmaciones externas, y la NIA 520, sobre procedimientos analíticos; además, la NIF C-1 y el CFF',
    normas: ['NIA 505', 'NIA 520', 'NIF C-1', 'CFF'],
    por_verificar: true,
    de_donde: 'ficha',
  });
  assert.deepEqual(Object.keys(pregunta), ['id', 'texto', 'opciones']);
  assert.equal(new Set(pregunta.opciones).size, 3);
  const caja = explicar('Caja');
  assert.deepEqual(
    [caja.probo, caja.concluyo, caja.de_donde, caja.norma, caja.pregunta.texto],
    ['Se contó el dinero.', 'Está completo.', 'lector', '', '¿Qué comprobó este papel?'],
  );
  assert.deepEqual(explicar('Sin instructivo'), { hay: false });
  const leido = explicar('Sólo leído');
  assert.deepEqual(
    [leido.probo, leido.concluyo, leido.norma, leido.pregunta],
    ['Se contó el dinero.', 'Está completo.', '', undefined],
  );
});

test('cada quien contesta una vez por papel; a la nube va lo suyo que falta, sin nada del cliente', () => {
  const cwd = auditoria();
  const correr = (...args: string[]) => programa('tutor.py', [...args, '--json'], { cwd });
  const papel = ['--rubro=500', '--papel=Bancos'];
  const cual = ['--ejercicio=2026', ...papel];
  const { pregunta } = correr('explicar', ...cual).dicho;
  const contestar = (persona: string, como: string, id = pregunta.id) =>
    correr('contestar', ...cual, `--pregunta=${id}`, como, '--quien=Ana', `--persona=${persona}`);
  const buena = pregunta.opciones.findIndex((una: string) => una.startsWith('Pedirle directo'));
  const mal = contestar('p1', `--opcion=${(buena + 1) % 3}`).dicho;
  assert.deepEqual([mal.ok, mal.resultado, mal.buena], [true, 'fallo', buena]);
  assert.match(
    mal.explicacion,
    /^Lo que pide la NIA 505: pedirle directo.*Las otras dos.*, y la NIA/,
  );
  // Otro clic no la cambia; la de otra persona es otra.
  assert.equal(contestar('p1', `--opcion=${buena}`).dicho.resultado, 'fallo');
  assert.equal(contestar('p2', '--salto').dicho.resultado, 'salto');
  for (const [como, id] of [
    ['--opcion=7', pregunta.id],
    ['--opcion=0', 'otra'],
  ])
    assert.ok(contestar('p3', como!, id).falla);
  const ya = (persona: string) => correr('explicar', ...cual, `--persona=${persona}`).dicho.ya;
  assert.deepEqual([ya('p1'), ya('p2'), ya('p3')], ['fallo', 'salto', undefined]);
  // El mismo papel en el año siguiente es otro.
  const despues = correr('explicar', '--ejercicio=2027', ...papel, '--persona=p1').dicho;
  assert.deepEqual([despues.pregunta.id, despues.ya], [pregunta.id, undefined]);

  const [una, ...mas] = correr('por_mandar', '--persona=p1').dicho.respuestas;
  assert.deepEqual(mas, []);
  const { fecha, ...suya } = una;
  assert.match(fecha, /Z$/);
  assert.deepEqual(suya, {
    id: 'T1',
    instructivo: '500 EFECTIVO - BANCOS',
    tipo: 'norma',
    resultado: 'fallo',
  });
  correr('mandadas', '--ids=T1');
  assert.deepEqual(correr('por_mandar', '--persona=p1').dicho.respuestas, []);
  assert.equal(correr('por_mandar', '--persona=p2').dicho.respuestas.length, 1);
  // El nombre de un papel lo escribe cualquiera.
  const otro = ['--ejercicio=2026', '--rubro=500', `--papel=${DE_ALGUIEN}`];
  const suyaDe = `--pregunta=${correr('explicar', ...otro).dicho.pregunta.id}`;
  assert.ok(correr('contestar', ...otro, suyaDe, '--salto', '--quien=Ana', '--persona=p1').dicho);
  const [deAlguien] = correr('por_mandar', '--persona=p1').dicho.respuestas;
  assert.equal(deAlguien.instructivo, '500 EFECTIVO');
  // Lo de una empresa inventada no es capacitación.
  const alta = { empresa: 'Añil', ejercicios: { 2026: {} }, prueba: true };
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify(alta));
  assert.deepEqual(correr('por_mandar', '--persona=p2').dicho.respuestas, []);
});
