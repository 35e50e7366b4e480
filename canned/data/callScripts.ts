/** What was said in a recorded call. Side 0 is the company, side 1 the customer. */
export interface CallScript {
  lines: [side: 0 | 1, text: string][]
  summary: string[]
  topics?: string[]
}

export const quote: CallScript = {
  lines: [
    [0, 'Larkfield Supply, thanks for calling. What can I do for you?'],
    [1, 'Hi, we are fitting out two more meeting rooms and need twelve desks with lamps.'],
    [0, 'Happy to help. Do you want the same finish as last time, the light oak?'],
    [1, 'Yes, the oak. And could you add a price for delivery to the second floor?'],
    [0, 'Sure. Twelve desks, twelve lamps, carried up and set in place.'],
    [1, 'Perfect. When would I have that in writing?'],
    [0, 'You will have the quote in your inbox before the end of the day.'],
  ],
  summary: [
    'Customer needs twelve oak desks with lamps for two meeting rooms.',
    'Delivery to the second floor is to be part of the price.',
    'Quote promised by the end of the day.',
  ],
  topics: ['quote', 'delivery', 'desks'],
}

export const renewal: CallScript = {
  lines: [
    [0, 'Hello, I am calling about your service plan. It runs out at the end of next month.'],
    [1, 'Right, I saw the reminder. Is the price staying the same?'],
    [0, 'It is, if you renew for two years. For one year it goes up by four percent.'],
    [1, 'Two years is fine for us. Does it still cover the repairs on site?'],
    [0, 'It does, within two working days, parts included.'],
    [1, 'Then send me the papers and I will sign this week.'],
  ],
  summary: [
    'Service plan to be renewed for two years at the present price.',
    'Customer will sign this week.',
  ],
  topics: ['renewal', 'pricing'],
}

export const lateShipment: CallScript = {
  lines: [
    [1, 'Hi, our order was due on Tuesday and the tracking page has not moved since.'],
    [0, 'I am sorry about that. Let me look it up. Do you have the order number at hand?'],
    [1, 'Four seven one nine.'],
    [0, 'Thank you. It is sitting at the carrier because the gate code was missing.'],
    [1, 'Oh. The code is two eight zero six.'],
    [0, 'Got it, I am passing it on now. They can bring it tomorrow before noon.'],
    [1, 'That works. Could you text me once it is on the truck?'],
    [0, 'I will do that myself.'],
  ],
  summary: [
    'Order 4719 was held by the carrier because of a missing gate code.',
    'New delivery tomorrow before noon, customer wants a text when it leaves.',
  ],
}

export const damagedGoods: CallScript = {
  lines: [
    [0, 'Support at Larkfield, how can I help?'],
    [1, 'Two of the shelves arrived with cracked corners. I took pictures before unpacking the rest.'],
    [0, 'That was the right thing to do. Please send the pictures by text to this number.'],
    [1, 'Will I have to ship the broken ones back?'],
    [0, 'No, keep them aside. The driver takes them along when he brings the new ones.'],
  ],
  summary: ['Two shelves arrived damaged, replacements go out at no cost.', 'Pictures follow by text.'],
  topics: ['damage', 'replacement'],
}

export const newProspect: CallScript = {
  lines: [
    [0, 'Larkfield Supply, good morning.'],
    [1, 'Good morning. A friend told me you furnish small offices from start to finish. Is that so?'],
    [0, 'It is. We measure, draw a plan, deliver and build everything up.'],
    [1, 'We move in eight weeks, about thirty people. Is that too tight?'],
    [0, 'Eight weeks is fine if we measure soon. Would Thursday suit you?'],
    [1, 'Thursday afternoon is good. What does the first visit cost?'],
    [0, 'Nothing. You get the plan and a price, and then you decide.'],
    [1, 'Great. I will send you the address.'],
    [0, 'Thank you, see you on Thursday.'],
  ],
  summary: [
    'New prospect: office for thirty people, moving in eight weeks.',
    'First visit on Thursday afternoon to measure the rooms.',
    'Came by recommendation.',
  ],
  topics: ['new customer', 'site visit'],
}

export const invoiceQuestion: CallScript = {
  lines: [
    [1, 'Hello, I have your invoice here and the delivery is on it twice.'],
    [0, 'Let me check. You are right, the second line should not be there.'],
    [1, 'Can you send a new one? Our bookkeeping closes on Friday.'],
    [0, 'I am correcting it now. You will have it within the hour.'],
    [1, 'Thank you, that was quick.'],
  ],
  summary: ['Delivery was charged twice, corrected invoice goes out within the hour.'],
  topics: ['invoice', 'billing'],
}

export const installation: CallScript = {
  lines: [
    [0, 'Hi, I would like to settle the day for building up your new reception desk.'],
    [1, 'Good that you call. We are open all week, but mornings are busy.'],
    [0, 'Would Wednesday at two be better? Our people need about three hours.'],
    [1, 'Wednesday is good. Is there anything we should prepare?'],
    [0, 'Only a free wall socket, and please keep the entrance clear.'],
    [1, 'No problem. I will be there myself.'],
  ],
  summary: ['Reception desk is built up on Wednesday at 2 pm.', 'Customer keeps the entrance clear.'],
  topics: ['installation', 'scheduling'],
}

export const portalLogin: CallScript = {
  lines: [
    [1, 'I cannot get into the order page. It says that my account is locked.'],
    [0, 'That happens after five wrong passwords. I can unlock it for you.'],
    [1, 'Please do. I changed my phone and lost the saved one.'],
    [0, 'Done. You will get a mail with a link to choose a new password.'],
    [1, 'It just came in. Yes, I am in again.'],
    [0, 'Wonderful. Is there anything else?'],
    [1, 'No, that was all. Thanks a lot.'],
  ],
  summary: ['Locked account on the order page was opened again.'],
  topics: ['order page', 'account'],
}

export const voicemail: CallScript = {
  lines: [
    [
      1,
      'Hi, this is Noor from Fieldstone Fitness. One of the lockers does not close any more. Could somebody call me back tomorrow morning? Thank you.',
    ],
  ],
  summary: ['A locker at Fieldstone Fitness does not close, please call back tomorrow morning.'],
  topics: ['repair', 'call back'],
}

export const paymentConfirmed: CallScript = {
  lines: [
    [0, 'Hello, just a short call. Your payment for the spring order has arrived.'],
    [1, 'Good to hear. Then the chairs can leave the warehouse?'],
    [0, 'They leave tonight and should be with you on Monday.'],
    [1, 'Excellent. Please send the receipt to our new address.'],
    [0, 'It is on its way.'],
  ],
  summary: ['Payment received, the chairs leave tonight.', 'Receipt goes to the new address.'],
  topics: ['payment', 'shipping'],
}
