import assert from 'node:assert/strict';
import { test } from 'node:test';
import { compusDelEquipo, hastaQue, INVENTAR } from './equipo/de-prueba.ts';

const PREGUNTA = '¿El cheque ya se canceló en el banco?';
const RAZON = 'El convenio no quita el riesgo: que se quede la estimación';

/** Lo que apenas salió no toma clics. */
const listo = () => new Promise(ya => setTimeout(ya, 800));

// Ana lleva la auditoría en su compu; Julián, el socio, la ve en otra ciudad.
test('el socio dice que firma una auditoría que lleva otra compu, le escribe a su asistente y decide lo que le espera', async t => {
  const { abrir, abrirSinElla, foto, leer, mandarSuCopia } = await compusDelEquipo(t, {
    ana: 'encargada',
  });
  await mandarSuCopia('ana', INVENTAR);
  const { app: julian } = await abrirSinElla('julian', 'socio');
  await julian.pica('.fila-despacho');
  await julian.dice('#solo-ver-texto', /La lleva la compu de Ana Solís/);
  const ana = await abrir('ana');

  // Nadie dice quién la firma, y se les pregunta a los dos: él. A Ana ya no se le pregunta.
  const FIRMA = '#te-espera-filas [data-clave="socioFirma"]';
  await ana.seVe(FIRMA);
  await julian.pica('.te-espera-opciones button', 'Tú');
  await julian.pica('#te-espera-filas .boton-acento', 'Mandarlo');
  await ana.hasta(`!document.querySelector('${FIRMA}')`);

  // Pide que se haga un papel.
  await julian.pica('#visor-rubros .plegable-boton');
  await julian.pica('#visor-rubros .rubro', 'Inventarios');
  await julian.pica('#visor .a-distancia', 'Pedirlo');
  await foto(julian, 'lejos-pedirlo');
  await julian.pica('#visor .pregunta-quita .boton-acento', 'Pedirlo');
  await julian.dice('#visor', /Pedido; llega en unos minutos|Pedido; ya está en su fila/);

  // Le escribe al asistente de allá, que le contesta en el mismo pendiente.
  await julian.pica('#lista-pendientes .plegable-boton');
  await julian.pica('#lista-pendientes button', 'P7');
  await listo();
  await julian.pica('#pendiente-platicar');
  await listo();
  await julian.escribe(PREGUNTA);
  await julian.pica('#platica-distancia-mandar');
  await julian.dice('#pendiente', /Mandado/);
  await julian.dice('#pendiente', /que tiene más de seis meses.*que tiene más de seis meses/s);
  await foto(julian, 'lejos-contesto');
  await julian.tecla('Escape');

  // Lo que chocó con un aviso lo decide quien la firma, platicándolo.
  await julian.pica('#lista-sostenido .plegable-boton');
  await julian.pica('#sostenido-espera button', 'Platicarlo');
  await listo();
  await julian.pica('#aclaracion-texto');
  await julian.escribe(RAZON);
  await julian.tecla('Enter');
  await julian.pica('#platica-razon');
  await julian.escribe(RAZON);
  await foto(julian, 'lejos-correccion');
  await julian.pica('#platica-si');
  await julian.dice('#sostenido-espera', /A distancia: por aplicar/);
  await foto(julian, 'lejos-decidio');
  await hastaQue(
    () =>
      /"tipo": "no_autorizar".*"resultado": "aplicada"/.test(
        leer('ana', 'decisiones_remotas.jsonl'),
      ),
    'no se aplicó lo que decidió',
  );
  const rastro = leer('ana', 'decisiones_remotas.jsonl');
  assert.doesNotMatch(rastro, /"no_aplicada"/);
  assert.match(leer('ana', 'alta.json'), /"persona_id": "p1"/);
  assert.match(leer('ana', 'correcciones.json'), /"estado": "no_autorizada"/);
});
