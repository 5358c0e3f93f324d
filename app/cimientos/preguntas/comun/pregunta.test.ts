import assert from 'node:assert/strict';
import { test } from 'node:test';
import { HACE } from './acciones/acciones.ts';
import { legajoCerrado, visibleDeRespuesta } from './despues.ts';
import { QUITA } from './fijas.ts';
import { pregunta, preguntaTanda } from './pregunta.ts';

test('ninguna pregunta sale con un hueco ni con su botón a medias', () => {
  const textos =
    'nombre papel titulo id recomendacion que dice rotulo rol lugar antes auditoria empresa resumen texto';
  const datos: object = {
    ...Object.fromEntries(textos.split(' ').map(campo => [campo, 'Bancos'])),
    nombres: ['Bancos'],
    cosas: ['Bancos'],
    personas: 2,
    auditorias: 1,
    n: 2,
    anio: '2026',
  };
  const claves = [...Object.keys(HACE), ...Object.keys(QUITA)] as (keyof typeof QUITA)[];
  assert.equal(claves.length, 74 + 40);
  for (const clave of claves) {
    const q = pregunta(clave, datos)!;
    assert.match(q.pregunta, /^¿.+\?$/, clave);
    assert.ok(q.boton, clave);
    const demas = [...(q.cosas ?? []), ...(q.renglones ?? []).map(r => r.texto)];
    const todo = [q.pregunta, q.boton, q.texto, ...demas].join('|');
    assert.doesNotMatch(todo, /undefined|null|NaN|\[object| {2}|\.\./, clave);
  }
});

test('los renglones dicen, en orden, lo que aplica a cada acción', () => {
  const momento = { visible: 'Revisa lo nuevo', sinInternet: true, copiaCliente: true };
  const etiquetas = (q: ReturnType<typeof pregunta>) => q?.renglones?.map(r => r.etiqueta);
  assert.deepEqual(etiquetas(pregunta('revisarNuevo', momento)), [
    'La carpeta del cliente',
    'Sin internet',
    'Le llega al asistente',
    'Gasta',
    'Vuelta atrás',
  ]);
  assert.deepEqual(etiquetas(pregunta('respaldar', momento)), ['Gasta', 'Vuelta atrás']);
  // En la de ejemplo el asistente no hace nada; lo que no se le pide a él, igual que siempre.
  const deEjemplo = { ...momento, deEjemplo: true };
  assert.deepEqual(etiquetas(pregunta('revisarNuevo', deEjemplo)), ['En la de ejemplo', 'Gasta']);
  assert.deepEqual(etiquetas(pregunta('respaldar', deEjemplo)), ['Gasta', 'Vuelta atrás']);
  assert.equal(pregunta('fila'), QUITA.fila);
  assert.equal(pregunta('toString' as 'fila'), null);

  const dos = preguntaTanda({ n: 2 }, { boton: 'Hacerlos', visible: 'Haz los dos' });
  assert.equal(dos.pregunta, '¿Hacer los 2?');
  assert.deepEqual(etiquetas(dos), ['Le llega al asistente']);
  const sinRed = preguntaTanda({ n: 2 }, { boton: 'Hacerlos', sinInternet: true });
  assert.deepEqual(etiquetas(sinRed), ['Sin internet']);
  const enEjemplo = preguntaTanda({ n: 2, porPapel: 16 }, { boton: 'Hacerlos', deEjemplo: true });
  assert.equal(enEjemplo.texto, 'Son 2 papeles.');
  assert.deepEqual(etiquetas(enEjemplo), ['En la de ejemplo', 'Gasta']);
});

test('los textos concuerdan con cuántos son y con quién aprueba', () => {
  const casos: [ReturnType<typeof pregunta>, RegExp][] = [
    [pregunta('calificar', { nombres: [' Bancos '] }), /^Se revisa .+ revisarlo y aprobarlo\.$/],
    [
      pregunta('calificar', { nombres: ['A', 'B', 'C'], auxiliar: true }),
      /^Se revisan .+ los revisa y los aprueba el encargado o el socio\.$/,
    ],
    [pregunta('decidido', { n: 3 }), /lo que esperan esos 3 papeles: .+ les quita .+ los corre;/],
    [pregunta('llego', { archivo: 'Balanza' }), /abre “Balanza” sólo para ese papel: si es lo que/],
    [
      pregunta('pedirHacer', { papel: 'Bancos', enLinea: false }),
      /^La compu que la lleva está apagada: .+ se prenda\. Esa compu lo pone en su fila/,
    ],
    [
      pregunta('pedirHacer', { papel: 'Bancos', enLinea: false, sinRed: true }),
      /^La nube no contesta: queda por mandar y sale sola cuando vuelva\. Esa compu lo pone/,
    ],
    [
      pregunta('mandarCopia', { empresa: 'Añil', si: true, apagada: true }),
      /^La copia del despacho está apagada\. En cuanto se prenda, sube/,
    ],
    [
      pregunta('mandarCopia', { empresa: 'Añil', si: false, apagada: true }),
      /^La copia del despacho está apagada\. Cuando se prenda, la de esta auditoría no sube/,
    ],
    [
      pregunta('encargadoPersona', { nombre: 'Ana', n: 3, deja: 2 }),
      /deja de llevarla\. Las 2 que ya no lleva se quedan sin encargado\. Queda con/,
    ],
    [pregunta('pedirHacer', { papel: 'Bancos', quien: 'la de Ana' }), /^La de Ana lo pone/],
    [
      pregunta('pedirAlAsistente', { que: 'que…', papel: 'Bancos', apagada: true, sinRed: true }),
      /^La nube no contesta: queda por mandar .+ Le llega a [^:]+ sigue como lo ves\. Queda/,
    ],
  ];
  for (const [q, texto] of casos) assert.match(q!.texto, texto);
  // «Quitar acceso» da de baja a la persona: no es cómo se deshace invitar otra compu suya.
  const otra = pregunta('invitarOtraVez', { nombre: 'Ana', otraCompu: true });
  assert.match(otra!.renglones![0]!.texto, /vence sola\. .+ a esa compu le quitas el acceso/);
  // Un nombre con una marca que voltea el texto no voltea la pregunta.
  const nombres = [' \u202eBancos '];
  assert.equal(pregunta('calificar', { nombres })!.pregunta, '¿Calificar “Bancos”?');
});

test('lo que le llega al asistente se dice como lo anota el plugin', () => {
  const ficha = { seccion: 3, papel: 'Bancos', que: 'Cuentas' };
  const donde = 'sección 3, “Bancos”, renglón “Cuentas”';
  const casos: [Parameters<typeof visibleDeRespuesta>, string][] = [
    [
      [{ tipo: 'agregada', ficha }, 'corregir', 'Son dos.'],
      `Corrige lo que agregaste a la ficha (${donde}): Son dos.`,
    ],
    [[{ tipo: 'ficha', ficha }, 'no'], `No lo agregues a la ficha (${donde}).`],
    [[{ tipo: 'si_no', titulo: 'T1' }, 'no', 'Sólo fue un año.'], 'T1: no. Sólo fue un año.'],
    [[{ tipo: 'eleccion', titulo: 'T1' }, 'otra', 'La de mayo.'], 'T1: La de mayo.'],
    [
      [{ tipo: 'aviso', aviso: { tipo: 'norma' } }, 'asi'],
      'Me quedo con lo que dice la norma: la retiro.',
    ],
  ];
  for (const [datos, texto] of casos) assert.equal(visibleDeRespuesta(...datos), texto);
});

test('el cierre del legajo dice lo que quedó sin sellar', () => {
  assert.equal(
    legajoCerrado({ archivos: 1284, sin_aprobar: ['Bancos'], bitacora: { copiada: true } }),
    'Cerrado y sellado: 1,284 archivos. Desde hoy nada se borra. Un papel sigue en “Por aprobar”, sin sellar: su cierre lo dice, como lo que quedó abierto. Con él quedó quién abrió la auditoría.',
  );
  assert.equal(legajoCerrado({}), 'Cerrado y sellado. Desde hoy nada se borra.');
});
