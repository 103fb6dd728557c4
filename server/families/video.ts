import { answer, refuse, success } from '../respond'

// The app asks for this path with a blank at its end.
answer('video/definition ', ({ fields }) =>
  fields.id && fields.definition ? success() : refuse('请选择清晰度'),
)
