// Un celular de verdad del otro lado: entra con el código, y con lo que recibe no llega a más de lo que le toca.
import assert from 'node:assert/strict';
import { createHmac } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { partes } from '../../../app/cimientos/nube/principal/config.ts';
import { basePieza, descifrarPieza } from '../../../app/cimientos/nube/principal/piezas.ts';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { programaAparte } from '../../de-prueba.ts';

const casa = carpetaPasajera();
/**
 * The simulated cloud reads this variable as its clock. Time stands still until a test moves it,
 * and the tests share both clock and cloud, so their order matters.
 */
let ahora = Date.parse('2027-01-05T18:00:00Z');
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(casa, { reloj: () => ahora });
  nube.datos.despacho.copia = true;
});
after(() => nube.cerrar());

/**
 * The cloud runs in this same process, so the program must be launched without blocking; a
 * synchronous call would leave its requests unanswered. A refusal still exits with code 0 and
 * arrives as `error` inside `dicho`, which is why `falla` must be null even then.
 */
const correr = async (config: string, ...args: string[]) => {
  const entorno = { VAREMO_NUBE: join(casa, config) };
  const { dicho, falla } = await programaAparte('celular.py', [...args, '--json'], { entorno });
  assert.equal(falla, null);
  return dicho;
};
const SOCIO = 'nube-socio.json';
const TITULAR = 'nube.json';

/** Lo que le pide a la nube un celular con ese acceso. */
async function pedir(acceso: string, ruta: string, cuerpo?: object) {
  const [method, donde] = ruta.split(' ') as [string, string];
  const r = await fetch(nube.direccion + donde, {
    method,
    headers: { Authorization: `Bearer ${acceso}` },
    ...(cuerpo && { body: JSON.stringify(cuerpo) }),
  });
  return { codigo: r.status, dicho: await r.json() };
}
/**
 * The link carries `invitation.secret` after the `#`, a part that browsers do not send to the
 * server.
 */
const secretosDe = (liga: string) => liga.split('#')[1]!.split('.') as [string, string];
const entrar = (invitacion: string) =>
  pedir('', 'POST /v1/celulares/entrar', { invitacion, aparato: 'iPhone' });

test('el código sirve una vez, y le da al celular las llaves de las copias, no la del despacho', async () => {
  const { liga, vence, qr } = await correr(SOCIO, 'emparejar');
  assert.equal(Date.parse(vence) - ahora, 10 * 60_000);
  assert.ok(qr.every((fila: string) => fila.length === qr.length));
  const [invitacion, secreto] = secretosDe(liga);
  // Asking for a code registers no phone; that happens when the phone enters with it.
  assert.equal((await correr(SOCIO, 'lista')).celulares.length, 0);

  const { dicho } = await entrar(invitacion);
  assert.equal((await entrar(invitacion)).codigo, 410);
  // Neither half of the code may appear in what the cloud keeps on disk.
  const guardado = readFileSync(join(casa, 'despacho.json'), 'utf8');
  assert.ok(!guardado.includes(secreto) && !guardado.includes(invitacion));

  // The phone can derive this key by itself from the secret in the link. The `e1` in the label
  // goes with the epoch 1 expected in the header below.
  const suya = createHmac('sha256', secreto).update('varemo:celular:e1').digest();
  const { contenido } = descifrarPieza(suya, Buffer.from(dicho.llaves, 'base64'), {
    t: 'llaves',
    e: 1,
  });
  const [, llave] = partes(JSON.parse(readFileSync(join(casa, SOCIO), 'utf8')).licencia);
  // The phone gets the key derived for epoch 1, and the next check makes sure the office key it
  // comes from is not in the package.
  assert.equal(JSON.parse(String(contenido)).vista, basePieza(llave, 1).toString('hex'));
  assert.ok(!String(contenido).includes(llave));

  assert.equal((await pedir(dicho.acceso, 'POST /v1/vistas', {})).codigo, 200);
  // 403 means the phone is recognized but may not go there; a removed phone gets 401 instead, as
  // the later tests show.
  for (const ajena of ['GET /v1/cuenta', 'GET /v1/celulares', 'GET /v1/decisiones/por-aplicar'])
    assert.equal((await pedir(dicho.acceso, ajena)).codigo, 403, ajena);

  const [suyo] = (await correr(SOCIO, 'lista')).celulares;
  assert.deepEqual([suyo.id, suyo.aparato, suyo.mio], [dicho.id, 'iPhone', true]);
  assert.equal(suyo.ultimo, new Date(ahora).toISOString());
  assert.ok(!JSON.stringify(suyo).includes('acceso'));
});

test('un código vencido, o el de antes de pedir otro, no abre nada', async () => {
  const [primera] = secretosDe((await correr(SOCIO, 'emparejar')).liga);
  const [segunda] = secretosDe((await correr(SOCIO, 'emparejar')).liga);
  // The clock has not moved yet, so the first code fails because the second replaced it, not
  // because of its age.
  assert.equal((await entrar(primera)).codigo, 410);
  // Exactly ten minutes: a code issued at 18:00 is already refused at 18:10.
  ahora += 10 * 60_000;
  assert.equal((await entrar(segunda)).codigo, 410);
});

test('con la llave cambiada ningún celular de antes entra, y el nuevo recibe la de hoy', async () => {
  const entro = async () => {
    const [invitacion] = secretosDe((await correr(SOCIO, 'emparejar')).liga);
    return (await entrar(invitacion)).dicho;
  };
  // One after the other, because a new code cancels the previous one and entering in parallel
  // could void the first.
  const [perdido, otro] = [await entro(), await entro()];
  assert.deepEqual(await correr(SOCIO, 'quitar', '--id', perdido.id), { ok: true });
  assert.equal((await pedir(perdido.acceso, 'POST /v1/vistas', {})).codigo, 401);

  const { error } = await correr(SOCIO, 'llave');
  assert.ok(error, 'la cambia quien administra la cuenta');
  const { epoca, celulares_quitados } = await correr(TITULAR, 'llave');
  assert.equal(epoca, 2);
  // At least `otro` is still active at this point; phones left by earlier tests may add to the
  // count.
  assert.ok(celulares_quitados >= 1);
  assert.equal((await pedir(otro.acceso, 'POST /v1/vistas', {})).codigo, 401);
  const { todos, celulares } = await correr(TITULAR, 'lista');
  assert.equal(todos, true);
  const razones = Object.fromEntries(
    celulares.map((uno: { id: string; quitado?: { razon: string } }) => [
      uno.id,
      uno.quitado?.razon,
    ]),
  );
  // The phone removed by hand keeps its own reason; the key change does not overwrite it.
  assert.deepEqual([razones[perdido.id], razones[otro.id]], ['persona', 'cambio_llave']);
  const deHoy = await entro();
  assert.equal(deHoy.epoca, 2);

  // Quien sale del despacho sale también con su celular, y la lista lo dice.
  const suyo = nube.datos.despacho.personas.find(({ id }) => id === 'p1')!;
  // This edits the cloud's live data, so the phone's next request already meets the departure. The
  // `delete` at the end restores the person for the following test.
  suyo.baja = '2027-01-05';
  assert.equal((await pedir(deHoy.acceso, 'POST /v1/vistas', {})).codigo, 401);
  const lista = (await correr(TITULAR, 'lista')).celulares;
  assert.ok(lista.every((uno: { quitado?: object }) => uno.quitado));
  delete suyo.baja;
});

test('sin la copia prendida, o sin verla, no hay código', async () => {
  // This account is refused while the copy is still on, so the cause is the account; the next
  // check turns the copy off for one that could pair before.
  assert.ok((await correr('nube-auxiliar.json', 'emparejar')).error);
  nube.datos.despacho.copia = false;
  assert.match((await correr(SOCIO, 'emparejar')).error, /se prende la copia para el socio/);
  nube.datos.despacho.copia = true;
  assert.equal((await correr(SOCIO, 'quitar', '--id', 'cel_X')).error, 'No encontré ese celular.');
  assert.equal((await correr(SOCIO, 'ejemplo')).qr.length, 45);
});
