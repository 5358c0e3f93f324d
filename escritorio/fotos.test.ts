import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrirPagina } from './pagina_de_prueba.ts';
import type { ComoFoto } from './tipos.ts';

test('una foto se achica sin deformarse; lo que no es foto no se puede leer', async () => {
  const casa = mkdtempSync(join(tmpdir(), 'varemo-fotos-'));
  // Ni en una sesión sin acentos se le pierde un archivo que los lleva.
  process.env.LC_ALL = 'C';
  const { escritorio, ventana, cerrar } = await abrirPagina();
  const dibujar = async (nombre: string, ancho: number, alto: number, tipo: string) => {
    const datos = await ventana.evaluar<string>(`(() => {
      const lienzo = Object.assign(document.createElement('canvas'), { width: ${ancho}, height: ${alto} });
      lienzo.getContext('2d').fillRect(0, 0, 10, 10);
      return lienzo.toDataURL('${tipo}').split(',')[1];
    })()`);
    writeFileSync(join(casa, nombre), Buffer.from(datos, 'base64'));
  };
  /** Su tipo y su tamaño, leídos otra vez en la página. */
  const medidas = async (nombre: string, como: ComoFoto) => {
    const foto = await escritorio.achicarFoto(join(casa, nombre), como);
    if (!foto) return null;
    const src = `data:;base64,${Buffer.from(foto).toString('base64')}`;
    const tamano = await ventana.evaluar(`(async () => {
      const foto = Object.assign(new Image(), { src: ${JSON.stringify(src)} });
      await foto.decode();
      return [foto.naturalWidth, foto.naturalHeight];
    })()`);
    return [foto[0] === 0x89 ? 'png' : foto[0] === 0xff ? 'jpeg' : '?', tamano];
  };
  try {
    await dibujar('ancha, #1 ñ.jpg', 4000, 3000, 'image/jpeg');
    await dibujar('alta.png', 1500, 3000, 'image/png');
    await dibujar('justa.png', 1568, 20, 'image/png');
    writeFileSync(join(casa, 'rara.heic'), 'esto no es una foto');
    const jpeg: ComoFoto = { lado: 1568, tipo: 'image/jpeg', calidad: 0.85 };
    const png: ComoFoto = { lado: 1568, tipo: 'image/png' };
    assert.deepEqual(await medidas('ancha, #1 ñ.jpg', jpeg), ['jpeg', [1568, 1176]]);
    assert.deepEqual(await medidas('alta.png', png), ['png', [784, 1568]]);
    assert.deepEqual(await medidas('alta.png', { ...png, lado: 750, ancho: true }), [
      'png',
      [750, 1500],
    ]);
    assert.deepEqual(await medidas('justa.png', jpeg), ['jpeg', [1568, 20]]);
    assert.equal(await medidas('rara.heic', jpeg), null);
    assert.equal(await medidas('no está.png', png), null);
  } finally {
    await cerrar();
    rmSync(casa, { recursive: true });
  }
});
