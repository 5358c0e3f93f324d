import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { SESION_NUEVA } from '../../../asistente/chat/renderer/de-prueba.ts';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { aviso } from '../../../cimientos/nube/comun/aviso.ts';
import { INICIAL } from '../../../cimientos/nube/comun/conexion.ts';
import { vistaPersonas } from '../../gente/comun/personas.ts';
import type { Cuenta } from '../comun/vista.ts';

let cuenta: Cuenta | Error | Promise<Cuenta> = { sinNube: true, resumen: 'Sin despacho conectado' };
let red: ReturnType<typeof aviso> = null;
let abierta: object | null = null;
let gente: ReturnType<typeof vistaPersonas> = null;
/** Lo que las partes de la hoja le preguntan a la nube, que aquí no contesta. */
const pedidas: string[] = [];
const DE_LA_NUBE = [
  'accesos',
  'calidadDespacho',
  'capacitacion',
  'celulares',
  'compus',
  'encargados',
  'equipos',
  'honorarios',
  'tiempo',
];
const seCorta = (cual: string) => () => {
  pedidas.push(cual);
  if (cual === 'calidadDespacho') return gente && { error: 'No hay conexión.' };
  throw new Error('se cortó');
};
let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {
      cuenta() {
        if (cuenta instanceof Error) throw cuenta;
        return cuenta;
      },
      personas: () => gente,
      ...Object.fromEntries(DE_LA_NUBE.map(cual => [cual, seCorta(cual)])),
      // Sin auditorías aquí, quien ve las copias del despacho entra a ellas.
      cerrarVista: () => true,
      misDecisiones: () => null,
      vistas: () => ({ estado: 'ok', filas: [], sin: [] }),
      revisarRed: () => red,
      auditoria: () => abierta,
      chatGuardado: () => null,
      loEscrito: () => null,
      abrirSesion: () => SESION_NUEVA,
    },
    `import { alRevisarLaRed, volverALaCuenta } from './despacho/cuenta/renderer/hoja.ts'; Object.assign(window, { alRevisarLaRed, volverALaCuenta });`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
const partes = () => ver(`textos('#cuenta-cuerpo .parte-hoja:not([hidden]) h3')`);

test('la cuenta se lee cada vez que se abre; sus partes empiezan cerradas', async () => {
  await pagina.hasta(`$('#cuenta-estado').textContent === 'Sin despacho conectado'`);
  cuenta = {
    resumen: 'Norte',
    titular: true,
    papel: 'Tu papel en el despacho: falta que lo elijas.',
    papelCorto: 'Falta tu papel',
    faltaPapel: true,
    calidadEspera: { inspecciones: 2 },
  };
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`$('#cuenta-cuerpo h3')`);
  assert.deepEqual(await partes(), [
    'Tu cuenta de Claude',
    'Tu plan de Claude',
    'OneDrive del despacho',
    'Tu papel',
    'Ayuda',
  ]);
  assert.equal(await ver(`$('#cuenta-estado').textContent`), '2 inspecciones por hacer');
  assert.equal(await ver(`$('.parte-hoja .chip.espera').textContent`), 'Falta tu papel');
  const primera = '.parte-hoja:not([hidden])';
  assert.equal(await ver(`seVe('${primera} .parte-cuerpo')`), false);
  await pagina.pica(`${primera} .parte-boton`);
  assert.equal(await ver(`seVe('${primera} .parte-cuerpo')`), true);
  await pagina.ventana.tecla('Escape');
});

test('con la nube lenta, una lectura de antes no borra lo que ya se escribe en la hoja', async () => {
  let contestar = (_: Cuenta) => {};
  cuenta = new Promise(listo => {
    contestar = listo;
  });
  await pagina.pica('#cuenta-boton');
  await pagina.ventana.tecla('Escape');
  cuenta = { sinNube: true, resumen: 'Sin despacho conectado' };
  assert.equal(await ver(`abrirCuentaEn('Conectar con mi despacho')`), true);
  await ver(`$('#cuenta-cuerpo .personas-forma input').value = 'inv_'`);
  contestar(cuenta);
  await pagina.ventana.tecla('Tab');
  await ver('new Promise(listo => setTimeout(listo, 100))');
  assert.equal(await ver(`$('#cuenta-cuerpo .personas-forma input').value`), 'inv_');
  await pagina.ventana.tecla('Escape');
});

test('con la nube lenta se ve lo de esta compu, y sigue como estaba al llegar lo del despacho', async () => {
  let contestar = (_: Cuenta) => {};
  cuenta = new Promise(listo => {
    contestar = listo;
  });
  await ver(`void abrirCuentaEn('Tu cuenta de Claude')`);
  await pagina.hasta(
    `$('#cuenta-cuerpo .aviso-hoja')?.textContent.startsWith('Tu despacho tarda')`,
  );
  // La de esta compu a la que se iba se abre sin esperar a la nube.
  await pagina.hasta(`document.activeElement.ariaExpanded === 'true'`);
  const deAqui = (await partes()) as string[];
  // Le salen otras arriba, y lo que la persona abrió se queda donde lo tiene.
  await ver(`$('#cuenta-cuerpo').style.maxHeight = '420px'`);
  const dondeVa = `Math.round(document.activeElement.getBoundingClientRect().top)`;
  const iba = await ver(dondeVa);
  const noche = { desde: 3, texto: 'de 3 a 5', puede: false, porOmision: true, opciones: [] };
  const papel = { titular: true, papel: 'Socio', papelCorto: 'Socio' };
  contestar({ resumen: 'Norte', ...papel, noche: { ...noche, nota: '' } });
  await pagina.hasta(`!$('#cuenta-cuerpo .aviso-hoja')`);
  // Lo que crece o se pliega arriba se compensa antes de pintarse.
  await pagina.hasta(`${dondeVa} === ${iba}`);
  assert.equal(await ver('document.activeElement.ariaExpanded'), 'true');
  const todas = (await partes()) as string[];
  assert.ok(todas.length > deAqui.length);
  assert.deepEqual(
    todas.filter(una => deAqui.includes(una)),
    deAqui,
  );
  await ver(`$('#cuenta-cuerpo').style.maxHeight = ''`);
  await pagina.ventana.tecla('Escape');
});

test('una parte que no está dice por qué, una sola vez, y deja volver a revisar', async () => {
  cuenta = new Error('se cortó');
  assert.equal(await ver(`abrirCuentaEn('Tu celular')`), false);
  assert.equal(await ver(`abrirCuentaEn('Tu celular')`), false);
  const avisos = await ver<string[]>(`textos('#cuenta-cuerpo .aviso-hoja')`);
  assert.equal(avisos.length, 1);
  assert.match(avisos[0]!, /^“Tu celular” no sale ahora: .*Volver a revisar$/);
  cuenta = { resumen: 'Norte' };
  await pagina.pica('#cuenta-cuerpo .aviso-hoja button');
  await pagina.hasta(
    `$('#cuenta-cuerpo .aviso-hoja')?.textContent.includes('con tu papel en el despacho')`,
  );
  assert.equal(await ver(`abrirCuentaEn('Ayuda')`), true);
  assert.equal(await ver(`seVe('.parte-hoja:last-child .parte-cuerpo')`), true);
  // Lo que se guarda en una parte la enseña como quedó, sin vaciar la hoja ni cerrar las demás.
  const sigueAbierta = `seVe('.parte-hoja:last-child .parte-cuerpo')`;
  assert.equal(
    await ver(`volverALaCuenta('Tu cuenta de Claude').then(() => ${sigueAbierta})`),
    true,
  );
  // Si la persona ya pasó a otra, ahí sigue.
  await ver(`void (window.suya = $('.parte-hoja:last-child .parte-boton')).focus()`);
  await ver(`volverALaCuenta('Tu cuenta de Claude')`);
  await pagina.asienta();
  assert.equal(await ver('document.activeElement === suya'), true);
  // También si sólo bajó a leerla, con el foco todavía en la que guardó.
  const vaEn = `Math.round($('#cuenta-cuerpo').scrollTop)`;
  const bajo = await ver<number>(`(() => {
    $('#cuenta-cuerpo').style.maxHeight = '200px';
    $('#cuenta-cuerpo .parte-boton').focus();
    $('#cuenta-cuerpo').scrollTop = 9999;
    return ${vaEn};
  })()`);
  assert.ok(bajo > 0);
  await ver(`volverALaCuenta('Tu cuenta de Claude')`);
  await pagina.asienta();
  assert.equal(await ver(vaEn), bajo);
  await ver(`$('#cuenta-cuerpo').style.maxHeight = ''`);
  await pagina.ventana.tecla('Escape');
  // Lo que se guardaba acabó con la hoja ya cerrada: no se abre sobre otra cosa.
  assert.equal(await ver(`volverALaCuenta('Ayuda').then(() => seVe('#cuenta'))`), false);
});

test('quien pierde el acceso lo lee arriba del panel hasta que lo recupera', async () => {
  const error = 'Quien administra la cuenta te quitó el acceso.';
  await ver(`pintarSinAcceso(${JSON.stringify({ sinAcceso: true, error })})`);
  await ver(`pintarSinAcceso({ error: 'No se pudo revisar tu cuenta.' })`);
  assert.equal(await ver(`$('#aviso-sin-acceso-texto').textContent`), error);
  assert.equal(await ver(`seVe('#visor-vacio')`), false);
  await pagina.hasta(`$('#saludo').textContent.startsWith('Cuando vuelvas a entrar')`);
  await ver(`pintarSinAcceso({})`);
  assert.deepEqual(await ver(`['#aviso-sin-acceso', '#visor-vacio'].map(seVe)`), [false, true]);
  await pagina.hasta(`$('#saludo').textContent.startsWith('Cuando des de alta')`);
  // Al titular nadie de su despacho lo puede invitar.
  for (const [vuelve, dice, correo] of [
    ['otra_compu', /^Hazte una invitación desde tu otra compu/, false],
    ['soporte', /^Escríbele a soporte/, true],
  ] as const) {
    await ver(`pintarSinAcceso(${JSON.stringify({ sinAcceso: true, error, vuelve })})`);
    const textos = await ver<string[]>(`textos('#aviso-sin-acceso p')`);
    assert.ok(
      textos.some(uno => dice.test(uno)),
      vuelve,
    );
    assert.equal(await ver(`$('#aviso-sin-acceso .correo-soporte') !== null`), correo);
    assert.match(await ver(`$('#nueva-auditoria').title`), /nadie (?:más|de tu despacho) te puede/);
    await ver('pintarSinAcceso({})');
  }
});

test('el chat se abre solo cuando le regresan el acceso', async () => {
  cuenta = { resumen: 'Sin acceso', sinAcceso: true, error: 'Se quitó tu acceso.' };
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`seVe('#aviso-sin-acceso')`);
  // Lo que le falta es su invitación, no internet.
  await ver(`abrirCuentaEn('Tu celular')`);
  const avisos = await ver<string[]>(`textos('#cuenta-cuerpo .aviso-hoja')`);
  assert.match(avisos.join(), /^“Tu celular” .*ya no tienes acceso.*“Conectar con mi despacho”\.$/);
  await pagina.ventana.tecla('Escape');
  abierta = { trabajo: '/casa/norte', alta: { empresa: 'Norte', ejercicios: {} } };
  await ver(`mostrar('asistente')`);
  await pagina.hasta(`$('#texto-estado').textContent === 'Sin acceso'`);
  assert.equal(await ver(`$('#entrada-chat').disabled`), true);
  cuenta = { resumen: 'Norte' };
  await ver('alRevisarLaRed(null)');
  await pagina.hasta(`$('#texto-estado').textContent === 'Listo'`);
  assert.equal(await ver(`seVe('#aviso-sin-acceso')`), false);
  // Con la plática ya abierta se sigue leyendo, pero ya no se le escribe.
  const comoVa = `[$('#texto-estado').textContent, $('#entrada-chat').disabled, $('#enviar').disabled]`;
  await ver(`$('#entrada-chat').value = 'a medias'`);
  await ver(`pintarSinAcceso({ sinAcceso: true, error: 'Se quitó tu acceso.' })`);
  assert.deepEqual(await ver(comoVa), ['Sin acceso', true, true]);
  await ver('pintarSinAcceso({})');
  assert.deepEqual(await ver(comoVa), ['Listo', false, false]);
});

test('lo que no se pudo leer regresa solo en cuanto hay internet', async () => {
  cuenta = new Error('se cortó');
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`$('#cuenta-estado').textContent === 'No se pudo revisar'`);
  await pagina.ventana.tecla('Escape');
  cuenta = { resumen: 'Norte', titular: true, administra: true, veVistas: true };
  await ver('alRevisarLaRed(null)');
  await pagina.hasta(`$('#cuenta-estado').textContent === 'Norte'`);
  // Con la hoja abierta, lo del despacho entra a ella y lo de esta compu sigue como estaba.
  const conectada = cuenta;
  cuenta = new Error('se cortó');
  assert.equal(await ver(`abrirCuentaEn('Ayuda')`), true);
  cuenta = conectada;
  gente = { error: 'No hay conexión.' };
  await ver('alRevisarLaRed(null)');
  await pagina.hasta(`$('.personas-lista')?.textContent === 'No hay conexión.'`);
  assert.equal(await ver(`seVe('.parte-hoja:last-child .parte-cuerpo')`), true);
  await pagina.asienta();
  pedidas.length = 0;
  const datos = { titular: { rol: 'socio' }, personas: [] };
  gente = vistaPersonas({ datos }, { papelElegido: true, copiaApagada: false });
  await ver('alRevisarLaRed(null)');
  await pagina.hasta(`$('.personas-lista > .titular-fila')`);
  assert.deepEqual(pedidas.toSorted(), DE_LA_NUBE);
  await pagina.ventana.tecla('Escape');
});

test('sin internet, la pastilla abre lo que se puede hacer; al volver se cierra sola', async () => {
  const sin = aviso({ ...INICIAL, sinInternet: true, desde: Date.now() });
  const sinNube = aviso({ ...INICIAL, sinNube: true });
  await ver(`probarRed(${JSON.stringify(sinNube)}, true)`);
  assert.equal(await ver(`seVe('#red-soporte .correo-texto')`), true);
  await ver(`probarRed(${JSON.stringify(sin)})`);
  assert.equal(await ver(`$('#red-soporte-cuerpo').childElementCount`), 0);
  assert.equal(
    await ver(`$('#aviso-red-texto').textContent`),
    'Sin internet · sigue solo al volver',
  );
  // Contesta en un instante: cada vez dice que sí revisó.
  red = sin;
  for (let vez = 0; vez < 2; vez++) {
    await pagina.pica('#red-revisar');
    await pagina.hasta(`$('#globo:popover-open')?.textContent.includes('sigue igual')`);
  }
  red = null;
  await pagina.pica('#red-revisar');
  await pagina.hasta(`!seVe('#red') && !seVe('#aviso-red') && !seVe('#globo')`);
  await ver(`probarRed(${JSON.stringify(sin)}, true)`);
  const volvio = { tipo: 'volvio', texto: 'Volvió el internet', detalle: 'Todo sigue solo.' };
  await ver(`probarRed(${JSON.stringify(volvio)}, true)`);
  assert.deepEqual(await ver(`['#aviso-red', '#red'].map(seVe)`), [true, false]);
  assert.deepEqual(pagina.errores, []);
});
