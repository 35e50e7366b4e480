import { type Body, notFound, Refusal, type WebServer } from './webServer.ts'

const conversation = (prompt: string, first_message: string, language: string) => ({
  conversation_config: {
    agent: { prompt: { prompt, llm: 'large' }, first_message, language },
    tts: { voice_id: '21m00Tcm4TlvDq8ikWAM' },
  },
})

/** AI agents that answer calls. */
export class VoiceAgents {
  readonly agents: Body[] = [
    {
      id: 'agent-front-desk',
      name: 'Front desk',
      provider: 'elevenlabs',
      metadata: { createdFor: 'larkfield' },
      config: conversation('Greet callers and connect them.', 'Larkfield Supply, how can I help?', 'en'),
    },
    {
      id: 'agent-night',
      name: 'Nachtdienst',
      provider: 'elevenlabs',
      metadata: {},
      config: conversation('Nimm Nachrichten auf.', 'Guten Abend, Larkfield Supply.', 'de'),
    },
  ]

  serve(web: WebServer): void {
    const place = (id: string | undefined) => {
      const index = this.agents.findIndex(agent => agent.id === id)
      if (index < 0) throw notFound()
      return index
    }
    const checked = (body: Body) => {
      if (!body.name) throw new Refusal(422, { error: 'An agent needs a name' })
      return body
    }
    web.on('GET /api/agents', () => ({ items: this.agents }))
    web.on('POST /api/agents', ({ body }) => {
      const agent = { ...checked(body), id: crypto.randomUUID() }
      this.agents.unshift(agent)
      return agent
    })
    web.on('PUT /api/agents/:id', ({ params, body }) => {
      const agent = { ...checked(body), id: params.id }
      this.agents[place(params.id)] = agent
      return agent
    })
    web.on('DELETE /api/agents/:id', ({ params }) => {
      this.agents.splice(place(params.id), 1)
    })
  }
}
