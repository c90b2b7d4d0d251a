// The first wheel waits for every runtime chunk and needs no AI, so the AI comes with the full application:
// see `client/ai/index.ts`.
export {};
