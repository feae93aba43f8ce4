export function mockups() { return []; }
