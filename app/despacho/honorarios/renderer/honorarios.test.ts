/*
 * Drives the fee block of the account sheet in a real page, with a fake bridge in place of the
 * cloud. The two fake calls share state with the test body: what is sent piles up in dichos, falla
 * decides whether a send succeeds, and lecturas counts reads. The steps form one chain, since each
 * part starts from the form, draft or question the previous one left open.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { AuditoriaCobrada, FirmFees, LoCobrado } from '../comun/registros.ts';
import { deEstaCompu, vistaHonorarios } from '../comun/vista.ts';

test('se anota con una sola forma abierta; lo que no se pudo se queda escrito, y lo anotado se vuelve a leer', async t => {
  const trabajo = '/norte' as Trabajo;
  // Last year carries the unpaid notice, which brings its own button; this year is merely pending,
  // so its payment goes through the form.
  const deAntes = { empresa: 'Norte', ejercicio: '2025', avisos: ['sin_pagar'] };
  const medido = { horas_revision: 0, horas_agente: 0, compus: 0 };
  const deEste = { empresa: 'Norte', ejercicio: '2026', cobro: { estado: 'pendiente' as const } };
  const auditorias: AuditoriaCobrada[] = [deAntes, deEste].map(una => ({ ...una, ...medido }));
  const datos: FirmFees = { auditorias };
  const aqui = ['Norte', 'Sur', 'Este'].map(empresa => ({
    huella: empresa,
    empresa,
    trabajo,
    ejercicios: ['2025', '2026'],
    cerrados: ['2025'],
  }));
  const nombres = new Map(aqui.map(({ huella, empresa }) => [huella, empresa]));
  const dichos: LoCobrado[] = [];
  // Sends fail until this is set to null further down, so the same form is tried first without and
  // then with success.
  let falla: string | null = 'No se pudo anotar: no hay conexión con la nube';
  let lecturas = 0;
  const pagina = await abrirTodo({
    cuenta: () => ({ resumen: 'Norte', titular: true }),
    honorarios() {
      lecturas++;
      // The copy is shallow: the auditorias array stays shared, so an entry replaced later in the
      // test shows up on the next read.
      return deEstaCompu(
        vistaHonorarios({ datos: { ...datos } }, { nombres, descifrar: () => null }),
        aqui,
      );
    },
    anotarHonorarios(dicho: LoCobrado) {
      dichos.push(dicho);
      return falla ? { error: falla } : { ok: true };
    },
  });
  t.after(pagina.cerrar);
  const { ver, pica, hasta } = pagina;
  const abiertas = () => ver(`document.querySelectorAll('.honorarios-forma:not([hidden])').length`);
  const forma = '.honorarios-forma:not([hidden])';
  const dice = () => ver(`$('${forma} .mensaje-campo').textContent`);
  const anotar = `${forma} .bloque-botones > .boton-acento`;

  await pica('#cuenta-boton');
  await hasta(`$('.honorarios-bloque')?.checkVisibility()`);
  await pica('.honorarios-bloque .parte-boton');
  await pica('.costo-despacho > .boton-texto');
  await pica('.honorarios-fila:nth-child(2) > .boton-texto');
  // The cost form was opened just before, and opening this row's form must have closed it.
  assert.equal(await abiertas(), 1);
  assert.equal(await ver('document.activeElement.placeholder'), 'Lo que se cobró, sin IVA');

  await pica(anotar);
  assert.match((await dice()) as string, /^Escribe lo que se cobró/);
  // With the dot and comma swapped this does not read as a number, so the text is kept as typed
  // and turned down.
  await pagina.ventana.escribir('450.000,50');
  await pica(anotar);
  assert.match((await dice()) as string, /^Escribe sólo la cifra/);
  // Setting a value from script fires no change event, so it is dispatched by hand to get the
  // amount rewritten as $185,000.50.
  await ver(
    `$('${forma} input').value = '185000.5', $('${forma} input').dispatchEvent(new Event('change'))`,
  );
  // Lo que se dijo trae su botón a la vista: se pica cuando la hoja ya no se mueve.
  await pagina.asienta();
  await pica(`${forma} [data-valor="media"]`);
  const deLasHoras = `$('${forma} [aria-label^="De dónde salen las otras horas"]')`;
  // A source with its figure left blank has to be refused, even though the fee itself is valid.
  await ver(`${deLasHoras}.value = 'El reloj checador'`);
  await pica(anotar);
  assert.match((await dice()) as string, /^Falta una cifra/);
  await ver(`${deLasHoras}.value = ''`);
  await pica(anotar);
  await pica('.pregunta-quita .boton-acento');
  await hasta(`$('.pregunta-quita .es-error')?.textContent.includes('no hay conexión')`);
  assert.equal(await ver(`$('${forma} input').value`), '$185,000.50');
  const [{ monto, complejidad, tamano, ...suya }] = dichos as [LoCobrado];
  // The field shows $185,000.50, but the dollar sign and commas are stripped before sending. The
  // size was never picked, so it travels as null.
  assert.deepEqual([monto, complejidad, tamano], ['185000.50', 'media', null]);
  // Lo que no se tocó no se manda: alguien más lo pudo cambiar mientras tanto.
  assert.deepEqual([suya.empresa, suya.ejercicio, suya.cobro], ['Norte', '2026', null]);

  falla = null;
  // Lo que se corrige con la pregunta abierta es lo que se anota.
  await ver(`$('${forma} input').focus(), $('${forma} input').select()`);
  await pagina.ventana.escribir('190000');
  await pica(anotar);
  await pica('.pregunta-quita .boton-acento');
  await hasta(`$('${forma} .mensaje-campo').textContent === 'Anotado.'`);
  assert.equal(dichos.at(-1)!.monto, '190000');
  // One read on opening and one after the successful send; the failed send threw before reaching
  // the reread.
  assert.equal(lecturas, 2);
  // Cada cifra se anota en lo suyo, con de dónde sale.
  const escritas = ['185000', 'Su factura', '40', 'El reloj checador', '300', 'La propuesta'];
  await ver(`document.querySelectorAll('${forma} input').forEach((campo, n) => {
    campo.value = ${JSON.stringify(escritas)}[n];
    campo.dispatchEvent(new Event('change'));
  })`);
  await pica(anotar);
  await pica('.pregunta-quita .boton-acento');
  await hasta(`$('${forma} .mensaje-campo').textContent === 'Anotado.'`);
  const {
    monto: m,
    fuente,
    otrasHoras,
    fuenteHoras,
    presupuesto,
    fuentePresupuesto,
  } = dichos.at(-1)!;
  // The fields come in pairs, figure then source, so the values must return in the order they were
  // typed. The fee is displayed with its sign and comma, yet is sent as 185000 again.
  assert.deepEqual([m, fuente, otrasHoras, fuenteHoras, presupuesto, fuentePresupuesto], escritas);

  // La del año pasado se anota en su año.
  await pica('.aviso-honorarios .boton-vidrio');
  await pica('.pregunta-quita .boton-acento');
  await hasta(`!$('.pregunta-quita')`);
  // The notice's button sends just the payment state for its own year, with no figures or sources.
  assert.deepEqual(dichos.at(-1), { empresa: 'Norte', ejercicio: '2025', cobro: 'pagado' });

  // En una ventana chica, lo anotado se ve en su renglón, que sin su forma es más corto.
  await pagina.ventana.ponerTamano({ ancho: 1000, alto: 600 });
  auditorias[1] = { ...auditorias[1]!, honorarios: { valor: 190_000, fuente: '' } };
  // Paid differs from the recorded pending state, so this change alone would be enough to send.
  await pica(`${forma} [data-valor="pagado"]`);
  await pica(anotar);
  await pica('.pregunta-quita .boton-acento');
  await hasta(`!$('${forma}')`);
  await pagina.asienta();
  const arriba = (cual: string) => ver<number>(`$('${cual}').getBoundingClientRect().top`);
  assert.ok((await arriba('[data-clave="Norte 2026"]')) > (await arriba('#cuenta-cuerpo')));
  assert.deepEqual(pagina.errores, []);
});
