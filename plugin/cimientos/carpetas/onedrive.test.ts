import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../../de-prueba.ts';

test('el lugar de una carpeta es el mismo en todas las compus, escriba cada una los acentos como los escriba', () => {
  const casa = '/mnt/c/Users/José/Muñoz Auditores';
  const sincroniza = ['/mnt/c/Users/Jos\ufffd/Mu?oz Auditores/Auditor\u00a1a - Documentos'];
  const carpetas = [
    `${casa}/Auditoría - Documentos/Clientes/Añil`,
    `${casa}/Auditoría - Documentos`,
    `${casa}/Auditoría - Documentos 2/Añil`,
    '/Users/ana/Library/CloudStorage/OneDrive-Peña/Auditorías/Añil'.normalize('NFD'),
  ];
  const guion = `import json, sys
from cimientos.carpetas.onedrive import lugar_en_onedrive
print(json.dumps([lugar_en_onedrive(una) for una in json.load(sys.stdin)]))`;
  const { salida } = python(['-c', guion], {
    entrada: carpetas,
    entorno: { VAREMO_ONEDRIVE_SINCRONIZA: JSON.stringify(sincroniza) },
  });
  assert.deepEqual(JSON.parse(salida), [
    { rel: '', nombre: 'Añil', lugar: 'Auditoría - Documentos › Clientes' },
    { rel: '', nombre: 'Auditoría - Documentos', lugar: 'Auditoría - Documentos' },
    null,
    { rel: 'Auditorías/Añil', nombre: 'Añil', lugar: 'OneDrive › Auditorías' },
  ]);
});
