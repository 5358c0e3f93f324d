import assert from 'node:assert/strict';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../suplentes/nube/servidor.ts';
import { programaAparte, python } from '../de-prueba.ts';

const casa = carpetaPasajera();
const GUID = '0a1b2c3d-0000-1111-2222-333344445555';
const PAR = `${GUID}:${GUID.replace('0a', 'ff')}`;
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
});
after(() => nube.cerrar());

const correr = (quien: string, programa: string, ...args: string[]) =>
  programaAparte(programa, args, {
    entorno: {
      VAREMO_NUBE: join(casa, 'nube', quien),
      VAREMO_MICROSOFT: join(casa, quien),
      VAREMO_MICROSOFT_URL: `${nube.direccion}/microsoft`,
    },
  });

test('la aplicación que se guarda en una compu llega a las demás, y el permiso se queda en la suya', async () => {
  assert.ok((await correr('nube.json', 'mapa_ligas.py', 'guardar', '--aplicacion', 'a:b')).falla);
  assert.equal(
    (await correr('nube.json', 'mapa_ligas.py', 'guardar', '--aplicacion', PAR)).falla,
    null,
  );
  await correr('nube.json', 'auditorias.py', 'anunciar', '--json');
  await correr('nube-socio.json', 'auditorias.py', 'anunciar', '--json');
  const { aplicacion, directorio } = JSON.parse(
    readFileSync(join(casa, 'nube-socio.json', 'aplicacion.json'), 'utf8'),
  );
  assert.equal(`${aplicacion}:${directorio}`, PAR);
  // La que viene de otro despacho no les cambia la suya, aunque la haya guardado después.
  const deOtro = PAR.replaceAll('0000', '9999');
  await correr('nube-encargada.json', 'mapa_ligas.py', 'guardar', '--aplicacion', deOtro);
  await correr('nube-encargada.json', 'alta.py', 'otro_despacho', '--json');
  await correr('nube-encargada.json', 'auditorias.py', 'anunciar', '--json');
  assert.equal(nube.datos.despacho.microsoft?.aplicacion, aplicacion);
  // Quien corrige la que alguien guardó mal con su reloj adelantado no la vuelve a recibir.
  const enLaPrimera = join(casa, 'nube.json', 'aplicacion.json');
  const desde = new Date(Date.now() + 3_600_000).toISOString();
  const mala = { aplicacion: aplicacion.replaceAll('0000', '8888'), directorio, desde };
  writeFileSync(enLaPrimera, JSON.stringify(mala));
  for (const una of ['nube.json', 'nube-socio.json'])
    await correr(una, 'auditorias.py', 'anunciar', '--json');
  await correr('nube-socio.json', 'mapa_ligas.py', 'guardar', '--aplicacion', PAR);
  for (const una of ['nube-socio.json', 'nube.json'])
    await correr(una, 'auditorias.py', 'anunciar', '--json');
  assert.equal(JSON.parse(readFileSync(enLaPrimera, 'utf8')).aplicacion, aplicacion);

  const { falla, dicho } = await correr(
    'nube.json',
    'mapa_ligas.py',
    'conectar',
    '--aplicacion',
    PAR,
  );
  assert.deepEqual([falla, dicho.pagina], [null, 'https://microsoft.com/devicelogin']);
  const permiso = readdirSync(join(casa, 'nube.json')).find(nombre => nombre.endsWith('.bin'))!;
  assert.equal(statSync(join(casa, 'nube.json', permiso)).mode & 0o777, 0o600);
  for (const [falla, dice] of [
    ['codigo-vencido', /venció/],
    ['sin-publicos', /“Allow public client flows”/],
  ] as const) {
    nube.falla = falla;
    const conectar = ['conectar', '--aplicacion', PAR];
    const { falla: porque } = await correr('nube-socio.json', 'mapa_ligas.py', ...conectar);
    assert.match(porque!, dice);
  }
  assert.deepEqual(readdirSync(join(casa, 'nube-socio.json')), ['aplicacion.json']);
  nube.falla = 'bien';
});

test('conectarse otra vez mientras el permiso de antes resulta vencido no borra ni pisa el nuevo', () => {
  const guion = `
from cimientos.nube import microsoft
def pedir(directorio, que, **campos):
    microsoft._guardar_permiso("una", directorio, {"refresh_token": "nuevo"})
    return contesta
microsoft._pedir = pedir
for contesta in ({"error": "invalid_grant"}, {"access_token": "a", "refresh_token": "del de antes"}):
    microsoft._guardar_permiso("una", "despacho", {"refresh_token": "de antes"})
    try:
        microsoft.entrar("una", "despacho")
    except microsoft.SinLigas:
        pass
    print(microsoft._el_permiso(microsoft.carpeta() / "despacho_una.bin"))`;
  const entorno = { VAREMO_MICROSOFT: carpetaPasajera() };
  assert.equal(python(['-c', guion], { entorno }).salida, 'nuevo\nnuevo\n');
});
